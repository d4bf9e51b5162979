/** The session cannot be renewed any more: the user has to sign in again. Never retried. */
export class AuthExpiredError extends Error {
  override readonly name = "AuthExpiredError";

  constructor(message = "Сессия истекла. Требуется повторная авторизация.") {
    super(message);
  }
}

/** Errors that came from another realm keep only their name. */
export function isAuthExpiredError(error: unknown): boolean {
  return (
    error instanceof AuthExpiredError ||
    (typeof error === "object" && error !== null && "name" in error && error.name === "AuthExpiredError")
  );
}

/** A workspace call was refused with 403. */
export class AccessDeniedError extends Error {
  override readonly name = "AccessDeniedError";
  readonly status = 403;

  constructor(
    readonly url: string,
    readonly originalError: unknown,
    readonly errorCode: string | null = null,
  ) {
    super("Доступ запрещён. У вас нет прав для выполнения этого действия.", { cause: originalError });
  }
}

/** Also true for an ApiError with status 403. */
export function isAccessDeniedError(error: unknown): boolean {
  return (
    error instanceof AccessDeniedError ||
    (typeof error === "object" && error !== null && "status" in error && error.status === 403)
  );
}

/** A failure that is likely to pass by itself. */
export function isTransientError(_error: unknown): boolean {
  throw new Error("isTransientError is not there yet");
}

/** The service has no token for this workspace, now or later. */
export function isDeadTeamTokenError(_error: unknown): boolean {
  throw new Error("isDeadTeamTokenError is not there yet");
}
