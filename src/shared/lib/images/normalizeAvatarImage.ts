import { loadAfterStart } from "../react/afterStart";

const photos = loadAfterStart(() => import("./redrawPhoto"));

/** Makes a picked photo small and upright before it is uploaded. */
export const normalizeAvatarImage = async (file: File): Promise<File> =>
  (await photos.load()).redrawPhoto(file);
