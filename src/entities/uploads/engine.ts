import { createAbortError, throwIfAborted } from "@/shared/lib/async/abort";
import { ApiError } from "@/shared/lib/http/ApiError";
import { ToldError } from "@/shared/lib/http/failureText";
import { translate } from "@/shared/lib/i18n/translate";
import { withoutAbsent } from "@/shared/lib/wire/fields";
import { defaultLargeUploadDeps, type LargeUploadDeps } from "./deps";
import {
  isLargeUploadGone,
  isUploadsRouteMissing,
  LargeUploadsUnavailableError,
  readUploadErrorCode,
} from "./errors";
import { PartTransfer } from "./partTransfer";
import type { UploadKind, UploadSession, UploadTarget } from "./records";
import {
  findResumableLargeUpload,
  LARGE_UPLOAD_TAB_ID,
  largeUploadsOfMessage,
  largeUploadTargetKey,
  listStalledLargeUploads,
  patchLargeUpload,
  removeLargeUpload,
  saveLargeUpload,
} from "./registry";
import { setLargeUploadsSupport } from "./support";
import { type LargeUploadProgress, UploadPulse } from "./uploadPulse";

export interface LargeUploadRequest {
  target: UploadTarget;
  file: File;
  kind: UploadKind;
  /** The message that the file belongs to. */
  clientId?: string;
  signal?: AbortSignal;
  onProgress?: (progress: LargeUploadProgress) => void;
}

const HEARTBEAT_MS = 30_000;
/** A file that is complete must stay with the service until its message is posted. */
const POST_MARGIN_MS = 3_600_000;

/** Uploads of this page, by the message that uses them: a second message with the same file needs one of its own. */
const usedBy = new Map<string, string | undefined>();

/**
 * Sends a file in parts and gives the complete upload, ready to be attached by its id. Goes on where an earlier
 * attempt has stopped, also one of a page that was closed.
 */
export async function runLargeUpload(
  request: LargeUploadRequest,
  deps: LargeUploadDeps = defaultLargeUploadDeps,
): Promise<UploadSession> {
  const pulse = new UploadPulse(request.file.size, deps, request.onProgress);
  try {
    return await attempt(request, pulse, deps, findEarlier);
  } catch (error) {
    if (!isLargeUploadGone(error) || request.signal?.aborted) throw error;
    return await attempt(request, pulse, deps, async () => null);
  }
}

async function attempt(
  request: LargeUploadRequest,
  pulse: UploadPulse,
  deps: LargeUploadDeps,
  findStarted: typeof findEarlier,
): Promise<UploadSession> {
  const { target, file, clientId, signal } = request;
  throwIfAborted(signal);
  const upload = (await findStarted(request, pulse, deps)) ?? (await begin(request, pulse, deps));
  const { id } = upload;
  usedBy.set(id, clientId);

  let claimedAt = Number.NEGATIVE_INFINITY;
  const claim = () => {
    const now = deps.now();
    if (now - claimedAt < HEARTBEAT_MS) return;
    claimedAt = now;
    patchLargeUpload(id, withoutAbsent({ activeAt: now, activeTab: LARGE_UPLOAD_TAB_ID, clientId }));
  };
  claim();
  if (upload.state === "COMPLETED") {
    pulse.report("finalizing", file.size);
    patchLargeUpload(id, { activeAt: 0 });
    return upload;
  }

  try {
    const completed = await new PartTransfer(upload, target, file, pulse, deps, claim, signal).run();
    patchLargeUpload(id, { state: "COMPLETED", expiresAt: completed.expiresAt, activeAt: 0 });
    return completed;
  } catch (error) {
    usedBy.delete(id);
    if (signal?.aborted) {
      removeLargeUpload(id);
      deps.api.abort(target, id).catch(() => {});
      throw createAbortError();
    }
    if (isLargeUploadGone(error)) removeLargeUpload(id);
    else patchLargeUpload(id, { activeAt: 0 });
    throw error;
  }
}

async function findEarlier(
  { target, file, clientId, signal }: LargeUploadRequest,
  pulse: UploadPulse,
  deps: LargeUploadDeps,
): Promise<UploadSession | null> {
  const record = findResumableLargeUpload(target, file, deps.now());
  if (!record) return null;
  const { uploadId } = record;
  if (usedBy.has(uploadId) && usedBy.get(uploadId) !== clientId) return null;
  try {
    const upload = await pulse.call(() => deps.api.get(target, uploadId, { signal }), signal);
    if (canContinue(upload, file, deps.now())) return upload;
  } catch (error) {
    if (!(error instanceof ApiError)) throw error;
  }
  removeLargeUpload(uploadId);
  return null;
}

function canContinue(upload: UploadSession, file: File, now: number): boolean {
  const { state, size, expiresAt } = upload;
  if (state === "UPLOADING") return fitsFile(upload, file);
  return (
    state === "COMPLETED" && size === file.size && (expiresAt === null || expiresAt - now > POST_MARGIN_MS)
  );
}

function fitsFile({ size, partSize, partsCount }: UploadSession, file: File): boolean {
  return size === file.size && partSize > 0 && partsCount === Math.ceil(size / partSize);
}

async function begin(
  { target, file, kind, clientId, signal }: LargeUploadRequest,
  pulse: UploadPulse,
  deps: LargeUploadDeps,
): Promise<UploadSession> {
  const body = { filename: file.name, size: file.size, type: kind };
  const create = () => pulse.call(() => deps.api.create(target, body, { signal }), signal);
  let upload: UploadSession;
  try {
    upload = await create().catch(async (error) => {
      const isCrowded = readUploadErrorCode(error) === "TOO_MANY_UPLOADS";
      if (!isCrowded || (await abortAbandonedUploads(deps)) === 0) throw error;
      return create();
    });
  } catch (error) {
    if (!isUploadsRouteMissing(error)) throw error;
    setLargeUploadsSupport("missing");
    throw new LargeUploadsUnavailableError();
  }
  setLargeUploadsSupport("available");
  if (!fitsFile(upload, file)) throw new ToldError(translate("Узел назначил части, не сходящиеся с файлом"));

  const { teamId, threadId, resource, streamId = null } = target;
  const now = deps.now();
  saveLargeUpload(
    withoutAbsent({
      uploadId: upload.id,
      targetKey: largeUploadTargetKey(target),
      target: withoutAbsent({ teamId, threadId, resource, streamId }),
      name: file.name,
      size: file.size,
      lastModified: file.lastModified || 0,
      kind: upload.type,
      state: "UPLOADING",
      createdAt: now,
      expiresAt: upload.expiresAt,
      activeAt: now,
      activeTab: LARGE_UPLOAD_TAB_ID,
      clientId,
    }),
  );
  return upload;
}

/** Makes room with the service, which allows only a few unfinished uploads. Gives how many ended. */
async function abortAbandonedUploads(deps: LargeUploadDeps): Promise<number> {
  let ended = 0;
  for (const { uploadId, target } of listStalledLargeUploads(deps.now())) {
    // One of this page, which waits for the network or for its turn.
    if (usedBy.has(uploadId)) continue;
    const upload = await deps.api.abort(target, uploadId).catch(() => null);
    if (upload?.state === "ABORTED" || upload?.state === "EXPIRED") ended++;
    removeLargeUpload(uploadId);
  }
  return ended;
}

/** For a message that won't be sent. */
export async function discardLargeUploadsOf(
  clientId: string,
  deps: LargeUploadDeps = defaultLargeUploadDeps,
): Promise<void> {
  const records = largeUploadsOfMessage(clientId);
  for (const { uploadId } of records) removeLargeUpload(uploadId);
  await Promise.allSettled(records.map(({ uploadId, target }) => deps.api.abort(target, uploadId)));
}
