import { isAbortError } from "../async/abort";
import { ApiError } from "../http/ApiError";
import { AccessDeniedError } from "../session/errors";
import { asFilledText, asRecord, asText } from "../wire/fields";
import type { PushResult } from "./topicEvents";

/** Why a push was refused, as the service wrote it. */
export function readAckReason(payload: unknown): string | null {
  if (typeof payload === "string") return asFilledText(payload);
  const record = asRecord(payload);
  const response = asRecord(record?.response);
  return (
    asText(record?.reason) ??
    asText(record?.error_code) ??
    asText(response?.reason) ??
    asText(response?.error_code)
  );
}

export function readAckReasonLower(payload: unknown): string | null {
  return readAckReason(payload)?.trim().toLowerCase() || null;
}

/** For pushes that go out as REST calls: their callers only know the answers of a socket. */
export function pushResultFromError(topic: string, event: string, error: unknown): PushResult {
  if (isAbortError(error)) return { topic, event, status: "timeout" };
  const refusal = (payload: object): PushResult => ({ topic, event, status: "ack_error", payload });
  const answer = error instanceof AccessDeniedError ? error.originalError : error;
  if (answer instanceof ApiError) {
    const { errorCode: error_code, status } = answer;
    if (status === 403 || status === 404) return refusal({ reason: "access_denied", error_code });
    if (status === 400) return refusal({ reason: "bad_request", error_code });
  }
  return refusal({ reason: "read_failed" });
}
