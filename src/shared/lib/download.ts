const CLEAN_UP_MS = 100;

/** Saves what stands at an address. Without a name the browser chooses one. */
export function downloadUrlAsFile(url: string, fileName?: string | null): void {
  const link = document.createElement("a");
  link.href = url;
  link.download = fileName ?? "";
  link.hidden = true;
  // From another host a browser may show the file in place of saving it; that must not replace the page.
  if (new URL(link.href).origin !== location.origin) link.target = "_blank";
  document.body.append(link);
  link.click();
  setTimeout(() => link.remove(), CLEAN_UP_MS);
}

export function downloadBlobAsFile(blob: Blob, fileName: string): void {
  const url = URL.createObjectURL(blob);
  downloadUrlAsFile(url, fileName);
  setTimeout(() => URL.revokeObjectURL(url), CLEAN_UP_MS);
}
