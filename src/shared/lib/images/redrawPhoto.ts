const MAX_SIDE = 1024;
const JPEG_QUALITY = 0.85;
const PICTURE_TYPES = ["image/jpeg", "image/png", "image/webp"];

interface DecodedPicture {
  source: CanvasImageSource;
  width: number;
  height: number;
  release(): void;
}

/** Small and upright. What it can't read comes back as it was. */
export async function redrawPhoto(file: File): Promise<File> {
  if (!PICTURE_TYPES.includes(file.type) || typeof document === "undefined") return file;
  const picture = await decodeBitmap(file).catch(() => decodeElement(file).catch(() => null));
  if (!picture) return file;
  try {
    return (await redraw(picture, file)) ?? file;
  } catch {
    return file;
  } finally {
    picture.release();
  }
}

async function redraw(picture: DecodedPicture, file: File): Promise<File | null> {
  if (!(picture.width > 0 && picture.height > 0)) return null;
  const scale = Math.min(1, MAX_SIDE / Math.max(picture.width, picture.height));
  const canvas = document.createElement("canvas");
  canvas.width = Math.max(1, Math.round(picture.width * scale));
  canvas.height = Math.max(1, Math.round(picture.height * scale));
  const context = canvas.getContext("2d");
  if (!context) return null;

  const isPng = file.type === "image/png";
  if (!isPng) {
    // JPEG knows no transparency and would turn it black.
    context.fillStyle = "#ffffff";
    context.fillRect(0, 0, canvas.width, canvas.height);
  }
  context.drawImage(picture.source, 0, 0, canvas.width, canvas.height);

  const type = isPng ? "image/png" : "image/jpeg";
  const blob = await new Promise<Blob | null>((done) =>
    canvas.toBlob(done, type, isPng ? undefined : JPEG_QUALITY),
  );
  const name = file.name.replace(/\.[^.]*$/, "") || "avatar";
  return blob && new File([blob], `${name}.${isPng ? "png" : "jpg"}`, { type });
}

async function decodeBitmap(file: File): Promise<DecodedPicture> {
  const bitmap = await createImageBitmap(file, { imageOrientation: "from-image" });
  return { source: bitmap, width: bitmap.width, height: bitmap.height, release: () => bitmap.close() };
}

/** Browsers turn the picture of an element upright by themselves. */
async function decodeElement(file: File): Promise<DecodedPicture> {
  const url = URL.createObjectURL(file);
  const release = () => URL.revokeObjectURL(url);
  const image = new Image();
  image.src = url;
  try {
    await image.decode();
  } catch (error) {
    release();
    throw error;
  }
  return { source: image, width: image.naturalWidth, height: image.naturalHeight, release };
}
