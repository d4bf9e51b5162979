import { randomId } from "@/shared/lib/randomId";
import { readLocalJson, removeLocal, writeLocalJson } from "@/shared/lib/storage/localStore";
import { readTabName } from "@/shared/lib/storage/tabStore";
import { parseList } from "@/shared/lib/wire/fields";
import { toThreadId } from "@/shared/lib/wire/ids";
import { id, kind, number, oneOf, type Parsed, record, text } from "@/shared/lib/wire/record";
import { normalizeWireId } from "@/shared/lib/wire/wireId";
import { isSameLocalFile } from "./isSameLocalFile";
import type { UploadTarget } from "./records";

const parseTarget = record({
  teamId: text("teamId"),
  threadId: id("threadId"),
  resource: oneOf("chat", "thread", "bridge_dialog")("resource").optional,
  streamId: id("streamId").orNull,
});

/** An upload that this browser began and whose message is not posted yet. */
export type LargeUploadRecord = Parsed<typeof parseLargeUploadRecord>;
export const parseLargeUploadRecord = record({
  uploadId: text("uploadId"),
  targetKey: text("targetKey"),
  target: kind(parseTarget)("target"),
  name: text("name"),
  size: number("size"),
  lastModified: number("lastModified").or(0),
  kind: oneOf("MEDIA", "FILE")("kind").or("FILE"),
  state: oneOf("UPLOADING", "COMPLETED")("state"),
  createdAt: number("createdAt"),
  expiresAt: number("expiresAt").orNull,
  /** When a tab last worked on it; 0 when none does. */
  activeAt: number("activeAt").or(0),
  activeTab: text("activeTab").optional,
  /** The message that the file belongs to. */
  clientId: text("clientId").optional,
});

const STORAGE_KEY = "qlo.large-uploads.v1";
const TAB_KEY = "qlo.large-uploads.tab";
const LIFE_MS = 25 * 3_600_000;
/** The message still has to be posted before the service drops the file. */
const POST_MARGIN_MS = 3_600_000;
/** A tab that was silent for longer has crashed or sleeps. */
const CLAIM_MS = 120_000;

/** The same after a reload, so that a tab finds its own uploads again. */
export const LARGE_UPLOAD_TAB_ID = readTabName(TAB_KEY, () => randomId("tab"));

export function largeUploadTargetKey({ resource = "thread", streamId, threadId }: UploadTarget): string {
  return [resource, normalizeWireId(streamId) ?? "", toThreadId(threadId)].join("|");
}

export function listLargeUploads(now = Date.now()): LargeUploadRecord[] {
  const stored = readLocalJson(STORAGE_KEY);
  const live = parseList(stored, parseLargeUploadRecord).filter((record) => isLive(record, now));
  if (Array.isArray(stored) && live.length < stored.length) write(live);
  return live;
}

/** What an earlier attempt to send this very file to this conversation has left. */
export function findResumableLargeUpload(
  target: UploadTarget,
  file: Pick<File, "name" | "size" | "lastModified">,
  now = Date.now(),
): LargeUploadRecord | null {
  const targetKey = largeUploadTargetKey(target);
  const isFree = ({ activeAt, activeTab }: LargeUploadRecord) =>
    activeTab === LARGE_UPLOAD_TAB_ID || now - activeAt >= CLAIM_MS;
  return (
    listLargeUploads(now).find(
      (record) => record.targetKey === targetKey && isSameLocalFile(record, file) && isFree(record),
    ) ?? null
  );
}

export function saveLargeUpload(record: LargeUploadRecord): void {
  write([...listLargeUploads().filter(({ uploadId }) => uploadId !== record.uploadId), record]);
}

export function patchLargeUpload(uploadId: string, changes: Partial<LargeUploadRecord>): void {
  const records = listLargeUploads();
  if (!records.some((record) => record.uploadId === uploadId)) return;
  write(records.map((record) => (record.uploadId === uploadId ? { ...record, ...changes } : record)));
}

export function removeLargeUpload(uploadId: string): void {
  const records = listLargeUploads();
  const others = records.filter((record) => record.uploadId !== uploadId);
  if (others.length < records.length) write(others);
}

export function largeUploadsOfMessage(clientId: string): LargeUploadRecord[] {
  return listLargeUploads().filter((record) => record.clientId === clientId);
}

/** Begun, but nobody works on them. */
export function listStalledLargeUploads(now = Date.now()): LargeUploadRecord[] {
  return listLargeUploads(now).filter(
    ({ state, activeAt }) => state === "UPLOADING" && now - activeAt >= CLAIM_MS,
  );
}

/** After the message was posted. */
export function forgetLargeUploadsById(uploadIds: readonly string[]): void {
  for (const uploadId of uploadIds) removeLargeUpload(uploadId);
}

function isLive({ state, createdAt, expiresAt }: LargeUploadRecord, now: number): boolean {
  if (expiresAt === null) return now < createdAt + LIFE_MS;
  return now < expiresAt - (state === "COMPLETED" ? POST_MARGIN_MS : 0);
}

function write(records: LargeUploadRecord[]): void {
  if (records.length === 0) removeLocal(STORAGE_KEY);
  else writeLocalJson(STORAGE_KEY, records);
}

/** A tab that goes away lets go of its uploads at once, so that its next page can continue them. */
function releaseOwnUploads(): void {
  const records = listLargeUploads();
  const isOwn = ({ activeAt, activeTab }: LargeUploadRecord) =>
    activeAt !== 0 && activeTab === LARGE_UPLOAD_TAB_ID;
  if (records.some(isOwn)) {
    write(records.map((record) => (isOwn(record) ? { ...record, activeAt: 0 } : record)));
  }
}

if (typeof window !== "undefined") window.addEventListener("pagehide", releaseOwnUploads);
