import { ApiError } from "../http/ApiError";
import { AccessDeniedError } from "./errors";

/** Why something failed, for the user. Null where nobody says it but the browser or the code, which do for developers. */
export function failureReason(error: unknown): string | null {
  if (error instanceof ApiError) return error.serverMessage?.trim() || null;
  return error instanceof AccessDeniedError ? error.message : null;
}
