import { attachmentFrom } from "../data/files.ts";
import type { Attachment, Thread } from "../data/records.ts";
import { attachUpload } from "../data/uploads.ts";
import { Answer, type Call, Refusal } from "../server/route.ts";
import { idOf, jsonOf } from "./input.ts";

/** The bytes, under the name that the file is to have on a disk. */
export function fileAnswer({ name, extension, content }: Attachment): Answer {
  const fileName = extension ? `${name}.${extension}` : name;
  return new Answer(content.bytes(), {
    raw: true,
    headers: { "content-type": content.contentType, "content-disposition": savedAs(fileName) },
  });
}

/** A header takes only plain letters, so the true name stands beside one of those. */
function savedAs(fileName: string): string {
  const plain = fileName.replace(/[^ -~]|["\\%]/gu, "_");
  const encoded = encodeURIComponent(fileName.replace(/\p{C}/gu, "_")).replace(
    /['()*]/g,
    (sign) => `%${sign.charCodeAt(0).toString(16).toUpperCase()}`,
  );
  return `attachment; filename="${plain}"; filename*=UTF-8''${encoded}`;
}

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
