import { ApiError } from "@/shared/lib/http/ApiError";
import { asRecord } from "@/shared/lib/wire/fields";

/** This service takes no files in parts. */
export class LargeUploadsUnavailableError extends Error {
  override readonly name = "LargeUploadsUnavailableError";
  readonly retryable = false;

  constructor() {
    super("large uploads unavailable");
  }
}

/** Nothing moved for minutes. What has arrived stays, and the next attempt goes on from there. */
export class LargeUploadStalledError extends Error {
  override readonly name = "LargeUploadStalledError";

  constructor() {
    super("large upload stalled");
  }
}

/** The service has dropped what had arrived. */
export class LargeUploadGoneError extends Error {
  override readonly name = "LargeUploadGoneError";

  /** The state or the error code that told it. */
  constructor(readonly code?: string) {
    super(`large upload gone: ${code ?? "unknown"}`);
  }
}

export function isLargeUploadGone(error: unknown): boolean {
  if (error instanceof LargeUploadGoneError) return true;
  const code = readUploadErrorCode(error);
  return code === "UPLOAD_NOT_FOUND" || code === "UPLOAD_EXPIRED";
}

export function isUploadsRouteMissing(error: unknown): boolean {
  if (!(error instanceof ApiError)) return false;
  if (error.status === 405) return true;
  return error.status === 404 && [null, "ROUTE_NOT_FOUND", "NOT_FOUND"].includes(error.errorCode);
}

export function readUploadErrorCode(error: unknown): string | null {
  return error instanceof ApiError ? error.errorCode : null;
}

/** The parts that the service still misses when it is told that all are there. */
export function readMissingParts(error: unknown): number[] | null {
  if (!(error instanceof ApiError) || error.errorCode !== "UPLOAD_INCOMPLETE") return null;
  const parts = asRecord(asRecord(error.body)?.data)?.missing_parts;
  if (!Array.isArray(parts)) return null;
  return parts.filter((part) => Number.isInteger(part) && part >= 1);
}
