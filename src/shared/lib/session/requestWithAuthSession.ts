/*
 * Runs a caller's request with an access token and, after a 401, renews the token and runs the
 * request once more. The token comes from storage while enough of its life is left, otherwise from
 * a renewal. Both runs pass the same session check first, and a second 401 ends the matter without
 * another renewal.
 */
import { isAbortError } from "../async/abort";
import { readAccessToken } from "../storage/accessToken";
import { AuthExpiredError, isUnauthorized } from "./errors";
import { throwIfOthersSession } from "./identity";
import { isAccessTokenExpiring } from "./jwt";
import { refreshAccessToken } from "./refresh";
import { isStorageReadError, readRefreshToken } from "./refreshTokenStore";

export interface AuthSessionOptions {
  signal?: AbortSignal;
  /** What a second 401, with a renewed token, becomes: the end of the session or the plain ApiError (default). */
  on401AfterRefresh?: "auth-expired" | "http-error";
}

const RENEW_BEFORE_MS = 30_000;

/** Runs a call of the signed-in user with a valid access token, and once more after a 401. */
export async function requestWithAuthSession<T>(
  request: (access?: string) => Promise<T>,
  { signal, on401AfterRefresh }: AuthSessionOptions = {},
): Promise<T> {
  const ask = (access?: string) => {
    throwIfOthersSession();
    return request(access);
  };
  const access = await findAccessToken(signal);
  try {
    return await ask(access);
  } catch (error) {
    // A signal already aborted wins even over a 401, so a caller who has left sets off no renewal.
    if (signal?.aborted || isAbortError(error) || !isUnauthorized(error)) throw error;
  }
  const renewed = await refreshAccessToken({ signal, rejectedAccess: access });
  try {
    return await ask(renewed.access);
  } catch (error) {
    if (on401AfterRefresh !== "auth-expired" || !isUnauthorized(error)) throw error;
    throw new AuthExpiredError("Сервер отклонил обновлённый токен доступа");
  }
}

async function findAccessToken(signal?: AbortSignal): Promise<string | undefined> {
  const stored = readAccessToken();
  if (stored && !isAccessTokenExpiring(stored, RENEW_BEFORE_MS)) return stored;
  // With nothing to renew from, an expiring token is still tried, or none at all, and the server's
  // answer decides.
  if (!(await canRenew())) return stored ?? undefined;
  return (await refreshAccessToken({ signal })).access;
}

async function canRenew(): Promise<boolean> {
  try {
    return (await readRefreshToken()) !== null;
  } catch (error) {
    if (isStorageReadError(error)) return false;
    throw error;
  }
}
