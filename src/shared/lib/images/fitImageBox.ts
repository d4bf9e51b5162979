export interface ImageSize {
  width: number;
  height: number;
}

/** However thin the picture, there is something to press. */
const MIN_IMAGE_SIDE = 48;

/** The box that a picture of this size gets before it loads; null while its size isn't known. */
export function fitImageBox(
  size: ImageSize | null | undefined,
  maxWidth: number,
  maxHeight: number,
): ImageSize | null {
  if (!size || !(size.width > 0 && size.height > 0)) return null;
  const scale = Math.min(maxWidth / size.width, maxHeight / size.height, 1);
  const shrink = (side: number, max: number) =>
    Math.min(Math.max(Math.round(side * scale), MIN_IMAGE_SIDE), max);
  return { width: shrink(size.width, maxWidth), height: shrink(size.height, maxHeight) };
}

interface NamedFile {
  name?: string | null;
  extension?: string | null;
}

export function isGifAttachment({ name, extension }: NamedFile): boolean {
  return extension?.toLowerCase() === "gif" || (name?.toLowerCase().endsWith(".gif") ?? false);
}
