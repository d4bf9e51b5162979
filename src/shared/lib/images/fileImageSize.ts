import type { ImageSize } from "./fitImageBox";

const known = new WeakMap<File, ImageSize>();

/** The size of a picture that is about to be sent, so that its message has its final height at once. */
export const getFileImageSize = (file: File) => known.get(file);

export function rememberFileImageSize(file: File, { naturalWidth, naturalHeight }: HTMLImageElement): void {
  if (naturalWidth && naturalHeight) known.set(file, { width: naturalWidth, height: naturalHeight });
}
