import { ApiError } from "@/shared/lib/http/ApiError";
import { translate } from "@/shared/lib/i18n/translate";
import { AccessDeniedError } from "@/shared/lib/session/errors";

/** Why something was not done to an agent; `failure` when nobody knows. */
export function agentErrorText(error: unknown, failure: string): string {
  if (error instanceof AccessDeniedError) return error.message;
  return (error instanceof ApiError && error.serverMessage) || translate(failure);
}
