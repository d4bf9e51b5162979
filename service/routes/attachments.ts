import { attachmentFrom } from "../data/files.ts";
import type { Attachment } from "../data/records.ts";
import { type Call, Refusal } from "../server/route.ts";
import { jsonOf } from "./input.ts";

/** The files that come with a form, in the order in which it lists them. */
export function attachmentsOf(call: Call): Attachment[] {
  const listed = jsonOf(call.body.attachments);
  const entries = Array.isArray(listed)
    ? listed
    : Object.keys(call.files).map((file) => ({ type: "FILE", file }));
  return entries.map((entry) => {
    const type = entry?.type === "MEDIA" ? "MEDIA" : "FILE";
    const file = call.files[String(entry?.file)];
    if (!file) throw new Refusal(400, "FILE_REQUIRED");
    return attachmentFrom(file, type);
  });
}
