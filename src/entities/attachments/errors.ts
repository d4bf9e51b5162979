import { ApiError } from "@/shared/lib/http/ApiError";
import type { AttachmentUnavailableReason } from "./records";

const REASONS: ReadonlyMap<string, AttachmentUnavailableReason> = new Map([
  ["404 ATTACHMENT_NOT_FOUND", "deleted"],
  ["410 ATTACHMENT_EXPIRED", "expired"],
  ["410 ATTACHMENT_COPY_FAILED", "copy_failed"],
]);
/** A 404 with one of these is about the file, not about the route. */
const NOT_ABOUT_ROUTE = ["ATTACHMENT_NOT_FOUND", "THREAD_NOT_FOUND", "ACCESS_DENIED"];

/** Null: it may still be had. */
export function attachmentUnavailableReason(error: unknown): AttachmentUnavailableReason | null {
  return REASONS.get(nameOf(error)) ?? null;
}

/** The service has the file, but is still preparing it. */
export function isAttachmentNotReady(error: unknown): boolean {
  return nameOf(error) === "409 ATTACHMENT_NOT_READY";
}

/** An older service gives no signed addresses, only the bytes. */
export function isSignedUrlRouteMissing(error: unknown): boolean {
  if (!(error instanceof ApiError)) return false;
  return error.status === 405 || (error.status === 404 && !NOT_ABOUT_ROUTE.includes(error.errorCode ?? ""));
}

const nameOf = (error: unknown) => (error instanceof ApiError ? `${error.status} ${error.errorCode}` : "");
