import { attachmentFrom } from "../data/files.ts";
import type { Attachment, Thread } from "../data/records.ts";
import { attachUpload } from "../data/uploads.ts";
import { type Call, Refusal } from "../server/route.ts";
import { idOf, jsonOf } from "./input.ts";

/** The files that come with a form, in the order in which it lists them. */
export function attachmentsOf(call: Call, thread?: Thread): Attachment[] {
  const listed = jsonOf(call.body.attachments);
  const entries = Array.isArray(listed)
    ? listed
    : Object.keys(call.files).map((file) => ({ type: "FILE", file }));
  return entries.map((entry) => {
    const type = entry?.type === "MEDIA" ? "MEDIA" : "FILE";
    if (entry?.upload_id && thread)
      return attachUpload(call.world, thread, call.userId, idOf(entry.upload_id));
    const file = call.files[String(entry?.file)];
    if (!file) throw new Refusal(400, "FILE_REQUIRED");
    return attachmentFrom(file, type);
  });
}
