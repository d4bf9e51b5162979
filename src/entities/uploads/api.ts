import { threadResourcePath } from "@/shared/lib/addresses/threadPaths";
import { ApiError } from "@/shared/lib/http/ApiError";
import { ToldError } from "@/shared/lib/http/failureText";
import { translate } from "@/shared/lib/i18n/translate";
import { requestTeam, type TeamCall } from "@/shared/lib/session/requestTeam";
import { isUploadsRouteMissing } from "./errors";
import {
  parseUploadPartUrls,
  parseUploadSession,
  type UploadKind,
  type UploadPartUrl,
  type UploadSession,
  type UploadTarget,
} from "./records";

interface Options {
  signal?: AbortSignal;
}

const COMPLETE_TIMEOUT_MS = 300_000;
const NO_UPLOAD = "00000000-0000-0000-0000-000000000000";

export function createUpload(
  target: UploadTarget,
  file: { filename: string; size: number; type: UploadKind },
  options?: Options,
): Promise<UploadSession> {
  return send(target, "", { method: "POST", body: file, ...options }).then(toSession);
}

/** For at most 100 parts at once. */
export async function requestUploadPartUrls(
  target: UploadTarget,
  uploadId: string,
  partNumbers: number[],
  options?: Options,
): Promise<UploadPartUrl[]> {
  const answer = await send(target, `${pathOf(uploadId)}/parts`, {
    method: "POST",
    body: { part_numbers: partNumbers },
    ...options,
  });
  const urls = parseUploadPartUrls(answer);
  if (!urls) throw new ToldError(translate("Некорректный ответ ссылок"));
  return urls;
}

export function getUpload(target: UploadTarget, uploadId: string, options?: Options): Promise<UploadSession> {
  return send(target, pathOf(uploadId), { method: "GET", ...options }).then(toSession);
}

export function completeUpload(
  target: UploadTarget,
  uploadId: string,
  options?: Options,
): Promise<UploadSession> {
  const request: TeamCall = { method: "POST", timeoutMs: COMPLETE_TIMEOUT_MS, ...options };
  return send(target, `${pathOf(uploadId)}/complete`, request).then(toSession);
}

export function abortUpload(
  target: UploadTarget,
  uploadId: string,
  options?: Options,
): Promise<UploadSession> {
  return send(target, pathOf(uploadId), { method: "DELETE", ...options }).then(toSession);
}

/** Asks for an upload that can't exist: only a service without uploads doesn't know the question. */
export async function probeUploadsRoute(
  target: UploadTarget,
  options?: Options,
): Promise<"available" | "missing"> {
  try {
    await send(target, pathOf(NO_UPLOAD), { method: "GET", ...options });
  } catch (error) {
    if (isUploadsRouteMissing(error)) return "missing";
    if (!(error instanceof ApiError)) throw error;
  }
  return "available";
}

const pathOf = (uploadId: string) => `/${encodeURIComponent(uploadId)}`;

function send(target: UploadTarget, path: string, call: TeamCall): Promise<unknown> {
  const url = `${threadResourcePath(target.teamId, target.threadId, target)}/uploads${path}`;
  return requestTeam(target.teamId, url, call);
}

function toSession(answer: unknown): UploadSession {
  const session = parseUploadSession(answer);
  if (!session) throw new ToldError(translate("Некорректный ответ загрузки"));
  return session;
}
