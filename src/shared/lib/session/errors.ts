import { isAbortError } from "../async/abort";
import { ApiError } from "../http/ApiError";
import { ForeignPageError, NoAnswerError } from "../http/answer";
import { isRetryableErrorCode } from "../http/errors";
import { ToldError } from "../http/failureText";
import { translate } from "../i18n/translate";
import { asNumber, asText, isObject } from "../wire/fields";

/** The session cannot be renewed any more: the user has to sign in again. Never retried. */
export class AuthExpiredError extends Error {
  override readonly name = "AuthExpiredError";

  constructor(message = "Сессия истекла. Требуется повторная авторизация.") {
    super(message);
  }
}

/** Errors that came from another realm keep only their name. */
export function isAuthExpiredError(error: unknown): boolean {
  return isObject(error) && error.name === "AuthExpiredError";
}

/** The token was refused. */
export function isUnauthorized(error: unknown): boolean {
  return error instanceof ApiError && error.status === 401;
}

/** A workspace call was refused with 403. */
export class AccessDeniedError extends ToldError {
  override readonly name = "AccessDeniedError";
  readonly status = 403;
  readonly url: string;
  readonly errorCode: string | null;

  constructor(readonly originalError: ApiError) {
    super(translate("Доступ запрещён. У вас нет прав для выполнения этого действия."), {
      cause: originalError,
    });
    this.url = originalError.url;
    this.errorCode = originalError.errorCode;
  }
}

export function isAccessDeniedError(error: unknown): boolean {
  return isForbidden(error) && !isUserBlockedError(error);
}

/** The service has shut the whole account for now, which says nothing about what was asked for. */
export function isUserBlockedError(error: unknown): boolean {
  return isForbidden(error) && error.errorCode === "USER_BLOCKED";
}

const isForbidden = (error: unknown): error is AccessDeniedError | ApiError =>
  error instanceof AccessDeniedError || (error instanceof ApiError && error.status === 403);

/** The service has answered, and had no token for the workspace. */
export class NoTeamTokenError extends Error {
  override readonly name = "NoTeamTokenError";
}

/** The service has no token for this workspace, and asking again won't change that. */
export function isDeadTeamTokenError(error: unknown): boolean {
  if (error instanceof ApiError) return error.status === 404 || error.status === 410;
  return error instanceof NoTeamTokenError;
}

/** Nothing was sent: the workspace can't be called without its token, which isn't to be had now. */
export class TeamTokenAwaitedError extends NoAnswerError {
  override readonly name = "TeamTokenAwaitedError";
}

/** A failure of the service, or of what stands before it, that is likely to pass by itself. */
export function isTransientError(error: unknown): boolean {
  if (error instanceof TeamTokenAwaitedError || error instanceof ForeignPageError) return true;
  const { status, code } = readFailure(error);
  if (status === null) {
    return isObject(error) && (error.name === "TimeoutError" || error.name === "RefreshTimeoutError");
  }
  if (status === 200) return code !== null;
  return status >= 500 || (status === 400 && isRetryableErrorCode(code));
}

/** Whether the same request may succeed when it is sent again. */
export function isRetryableError(error: unknown): boolean {
  if (isAbortError(error) || isAuthExpiredError(error)) return false;
  if (isObject(error) && error.retryable === false) return false;
  const { status, code } = readFailure(error);
  if (status === 400) return isRetryableErrorCode(code);
  return status === null || status < 400 || status >= 500 || status === 429;
}

function readFailure(error: unknown): { status: number | null; code: string | null } {
  if (!isObject(error)) return { status: null, code: null };
  return { status: asNumber(error.status), code: asText(error.errorCode) ?? asText(error.error_code) };
}
