import { Refusal } from "../server/route.ts";
import { attachmentFrom, contentTypeOf, splitName } from "./files.ts";
import { newId } from "./ids.ts";
import type { Attachment, Json, Thread } from "./records.ts";
import type { World } from "./world.ts";

const PART_SIZE = 32 * 1024 * 1024;
const LARGEST = 4 * 1024 ** 3;
const MOST_OPEN = 8;
const LIFE_MS = 24 * 3_600_000;
/** Larger parts are only counted, not kept; zeros stand for them. */
const LARGEST_KEPT = 10 * 1024 * 1024;

type UploadState = "UPLOADING" | "COMPLETED" | "ATTACHED" | "ABORTED" | "EXPIRED";

/** A large file that comes in parts before the message that carries it. */
export interface Upload {
  id: string;
  userId: string;
  threadId: string;
  fileName: string;
  type: "MEDIA" | "FILE";
  size: number;
  state: UploadState;
  parts: Map<number, { size: number; bytes: Buffer | null }>;
  attachmentId: string | null;
  expiresAt: number;
}

const partsCount = ({ size }: Upload) => Math.ceil(size / PART_SIZE);

const sizeOfPart = (upload: Upload, part: number) =>
  part === partsCount(upload) ? upload.size - (part - 1) * PART_SIZE : PART_SIZE;

export const uploadView = (upload: Upload): Json => ({
  id: upload.id,
  thread_id: upload.threadId,
  state: upload.state,
  type: upload.type,
  size: upload.size,
  part_size: PART_SIZE,
  parts_count: partsCount(upload),
  uploaded_parts: [...upload.parts]
    .sort(([a], [b]) => a - b)
    .map(([part_number, { size }]) => ({ part_number, size })),
  attachment_id: upload.attachmentId,
  expires_date: upload.expiresAt,
});

export function beginUpload(
  world: World,
  userId: string,
  thread: Thread,
  file: { fileName: string; size: number; type: "MEDIA" | "FILE" },
): Upload {
  if (!(file.size > 0)) throw new Refusal(400, "EMPTY_FILE");
  if (file.size > LARGEST) throw new Refusal(400, "FILE_TOO_LARGE");
  const open = [...world.uploads.values()].filter((other) => other.userId === userId && isOpen(world, other));
  if (open.length >= MOST_OPEN) throw new Refusal(400, "TOO_MANY_UPLOADS");
  const upload: Upload = {
    id: newId(),
    userId,
    threadId: thread.id,
    ...file,
    state: "UPLOADING",
    parts: new Map(),
    attachmentId: null,
    expiresAt: world.clock.now() + LIFE_MS,
  };
  world.uploads.set(upload.id, upload);
  return upload;
}

function isOpen(world: World, upload: Upload): boolean {
  if (upload.state === "UPLOADING" && upload.expiresAt <= world.clock.now()) upload.state = "EXPIRED";
  return upload.state === "UPLOADING";
}

export function findUpload(world: World, thread: Thread, userId: string, id: string | null): Upload {
  const upload = world.uploads.get(id ?? "");
  if (upload?.threadId !== thread.id || upload.userId !== userId) throw new Refusal(404, "UPLOAD_NOT_FOUND");
  isOpen(world, upload);
  return upload;
}

export function requireOpen(world: World, upload: Upload): void {
  if (isOpen(world, upload)) return;
  throw new Refusal(400, upload.state === "EXPIRED" ? "UPLOAD_EXPIRED" : "UPLOAD_NOT_IN_PROGRESS");
}

export function receivePart(world: World, upload: Upload, part: number, bytes: Buffer): void {
  requireOpen(world, upload);
  if (!(part >= 1 && part <= partsCount(upload)) || bytes.length !== sizeOfPart(upload, part)) {
    throw new Refusal(400, "INVALID_PART");
  }
  upload.parts.set(part, { size: bytes.length, bytes: bytes.length > LARGEST_KEPT ? null : bytes });
}

export function completeUpload(world: World, upload: Upload): void {
  if (upload.state === "COMPLETED") return;
  requireOpen(world, upload);
  const missing = Array.from({ length: partsCount(upload) }, (_, index) => index + 1).filter(
    (part) => !upload.parts.has(part),
  );
  if (missing.length > 0) throw new Refusal(400, "UPLOAD_INCOMPLETE", { data: { missing_parts: missing } });
  upload.state = "COMPLETED";
}

export function attachUpload(world: World, thread: Thread, userId: string, id: string | null): Attachment {
  const upload = findUpload(world, thread, userId, id);
  if (upload.state === "ATTACHED") throw new Refusal(400, "UPLOAD_ALREADY_ATTACHED");
  if (upload.state !== "COMPLETED") throw new Refusal(400, "UPLOAD_NOT_COMPLETED");
  const parts = [...upload.parts].sort(([a], [b]) => a - b).map(([, part]) => part);
  const { extension } = splitName(upload.fileName);
  const bytes = () => Buffer.concat(parts.map((part) => part.bytes ?? Buffer.alloc(part.size)));
  const isKept = parts.every((part) => part.bytes);
  const head = isKept ? bytes() : Buffer.alloc(0);
  const attachment = attachmentFrom(
    { name: upload.fileName, type: contentTypeOf(extension), bytes: head },
    upload.type,
  );
  attachment.size = upload.size;
  attachment.content = { contentType: contentTypeOf(extension), bytes };
  upload.state = "ATTACHED";
  upload.attachmentId = attachment.id;
  return attachment;
}
