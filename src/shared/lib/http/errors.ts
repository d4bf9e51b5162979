import { asRecord, asText, isObject } from "../wire/fields";

export function readErrorFields(body: unknown): { errorCode: string | null; serverMessage: string | null } {
  const record = asRecord(body);
  return { errorCode: asText(record?.error_code), serverMessage: asText(record?.message) };
}

// A 400 usually says that the request is wrong. With these codes the service only could not do it right now.
const RETRYABLE_CODES = new Set([
  "INTERNAL_ERROR",
  "INTERNAL_SERVER_ERROR",
  "SERVICE_UNAVAILABLE",
  "STREAM_TEMPORARILY_UNAVAILABLE",
  "DIGITAL_USERS_TEMPORARILY_UNAVAILABLE",
]);

export function isRetryableErrorCode(code: string | null): boolean {
  return code !== null && RETRYABLE_CODES.has(code);
}

/** The service's code for a failure, also when other errors were wrapped around it. */
export function extractErrorCode(error: unknown): string | null {
  return findErrorCode(error, 4);
}

function findErrorCode(error: unknown, deeperLevels: number): string | null {
  if (!isObject(error)) return null;
  if (typeof error.errorCode === "string" && error.errorCode) return error.errorCode;
  if (deeperLevels === 0) return null;
  return findErrorCode(error.originalError, deeperLevels - 1) ?? findErrorCode(error.cause, deeperLevels - 1);
}
