export interface AuthSessionOptions {
  signal?: AbortSignal;
  /** What a second 401, with a renewed token, becomes: the end of the session or the plain ApiError (default). */
  on401AfterRefresh?: "auth-expired" | "http-error";
}

/** Runs a call of the signed-in user with a valid access token, and once more after a 401. */
export async function requestWithAuthSession<T>(
  _request: (access?: string) => Promise<T>,
  _options: AuthSessionOptions = {},
): Promise<T> {
  throw new Error("requestWithAuthSession is not there yet");
}
