/** Asked before a photo is taken. Where the browser can't say, it may be tried. */
export async function canDecodeImage(file: Blob): Promise<boolean> {
  if (typeof createImageBitmap !== "function") return true;
  try {
    (await createImageBitmap(file)).close();
    return true;
  } catch {
    return false;
  }
}

/** In seconds; null when the browser can't play the file or doesn't know its end. */
export async function probeVideoDuration(file: Blob): Promise<number | null> {
  const video = document.createElement("video");
  const url = URL.createObjectURL(file);
  try {
    return await new Promise((resolve) => {
      video.onloadedmetadata = () => resolve(Number.isFinite(video.duration) ? video.duration : null);
      video.onerror = () => resolve(null);
      video.preload = "metadata";
      video.muted = true;
      video.src = url;
    });
  } finally {
    video.onerror = null;
    video.removeAttribute("src");
    video.load();
    URL.revokeObjectURL(url);
  }
}
