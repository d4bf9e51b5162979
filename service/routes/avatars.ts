import { contentTypeOf, pictureSize, splitName } from "../data/files.ts";
import { newId } from "../data/ids.ts";
import { type Call, Refusal } from "../server/route.ts";

const LARGEST = 5 * 1024 * 1024;
const FORMATS = ["png", "jpg", "jpeg", "webp", "gif"];

/** The picture of a form: its new address, null when it is taken away, undefined when nothing is said of it. */
export function avatarFrom({ world, files, body }: Call): string | null | undefined {
  if (body.remove_avatar === "true" || body.remove_avatar === true) return null;
  const file = files.avatar;
  if (!file) return undefined;
  if (file.bytes.length > LARGEST) throw new Refusal(400, "AVATAR_TOO_LARGE");
  const extension = (splitName(file.name).extension || file.type.split("/")[1] || "").toLowerCase();
  if (!FORMATS.includes(extension)) throw new Refusal(400, "UNSUPPORTED_AVATAR_FORMAT");
  if (!pictureSize(file.bytes)) throw new Refusal(400, "INVALID_AVATAR_FILE");
  const id = newId();
  world.avatars.set(id, { contentType: contentTypeOf(extension), bytes: () => file.bytes });
  return `/client-api/avatars/${id}.${extension}`;
}
