import { raceWithSignal, throwIfAborted } from "../async/abort";
import { sharedPromise } from "../async/sharedPromise";
import { appendAuthJournal } from "../diagnostics/authJournal";
import { telemetry } from "../diagnostics/telemetry";
import { NoAnswerError } from "../http/answer";
import { isBrowserOffline } from "../platform/useIsOnline";
import { readAccessToken, writeAccessToken } from "../storage/accessToken";
import { withCrossTabLock } from "./crossTabLock";
import { AuthExpiredError, isAuthExpiredError } from "./errors";
import { believableExpiry, isAccessTokenExpiring, readJwtExpiryMs } from "./jwt";
import {
  forgetRefreshTokenSavedAt,
  readRefreshToken,
  readRefreshTokenSavedAt,
  replaceRefreshToken,
} from "./refreshTokenStore";
import { publishAccessToken } from "./tokenBus";
import {
  describeRefreshError,
  EXCHANGE_LIMIT_MS,
  exchangeRefreshToken,
  type IssuedTokens,
  RefreshRejectedError,
} from "./tokenExchange";

export interface RefreshOptions {
  signal?: AbortSignal;
  /** A stored token with less time left is renewed. */
  minValidityMs?: number;
  /** A token that the service has just refused, however valid it looks. */
  rejectedAccess?: string;
}

/** `refresh` is empty when the stored access token was still good. */
export interface SessionTokens {
  access: string;
  refresh: string;
}

export class RefreshOfflineError extends NoAnswerError {
  override readonly name = "RefreshOfflineError";

  constructor() {
    super("Нет сети — обновление сессии отложено");
  }
}

/** Whoever installs other tokens (an account switch) holds this lock too. */
export const REFRESH_LOCK = "refreshAuth";
const FAILURE_MEMORY_MS = 5000;
const SAVE_ATTEMPTS = 2;

/** A renewed refresh token that the browser could not store: this tab goes on with it until it reloads. */
let unsaved: { stored: string; renewed: string } | null = null;
let lastFailure: { at: number; error: unknown } | null = null;

/** A valid access token, renewed when needed. All tabs together send one renewal. */
export async function refreshAccessToken({
  signal,
  minValidityMs = 10_000,
  rejectedAccess,
}: RefreshOptions = {}): Promise<SessionTokens> {
  throwIfAborted(signal);
  const findStored = () => findStoredAccess(minValidityMs, rejectedAccess);
  const stored = findStored();
  if (stored) return stored;
  if (lastFailure && performance.now() - lastFailure.at < FAILURE_MEMORY_MS) throw lastFailure.error;

  const renew = () =>
    raceWithSignal(
      sharedPromise(REFRESH_LOCK, () =>
        withCrossTabLock(REFRESH_LOCK, () => renewSession(findStored), {
          timeoutMs: EXCHANGE_LIMIT_MS + 15_000,
        }),
      ),
      signal,
    );
  const tokens = await renew();
  // Somebody who had not seen the refusal may have started the renewal and found the refused token good.
  return tokens.access === rejectedAccess ? renew() : tokens;
}

/** For a retry that the user asked for. */
export function clearRefreshFailure(): void {
  lastFailure = null;
}

/** For a sign-out or an account change. */
export function resetRefreshState(): void {
  unsaved = null;
  lastFailure = null;
  forgetRefreshTokenSavedAt();
}

function findStoredAccess(minValidityMs: number, rejectedAccess?: string): SessionTokens | null {
  const access = readAccessToken();
  if (!access || access === rejectedAccess || isAccessTokenExpiring(access, minValidityMs)) return null;
  return { access, refresh: "" };
}

async function renewSession(findStored: () => SessionTokens | null): Promise<SessionTokens> {
  // Another tab may have renewed while this one waited for the lock.
  const renewedMeanwhile = findStored();
  if (renewedMeanwhile) return renewedMeanwhile;

  const stored = await readRefreshToken();
  if (!stored) {
    appendAuthJournal("refresh_no_token");
    throw new AuthExpiredError("Нет refresh token");
  }
  if (isBrowserOffline()) {
    appendAuthJournal("refresh_skipped_offline");
    throw new RefreshOfflineError();
  }
  const sent = unsaved?.stored === stored ? unsaved.renewed : stored;
  if (sent !== stored) reportWarning("Renewing with a refresh token that could not be stored");
  try {
    return await install(stored, await exchangeRefreshToken(sent));
  } catch (error) {
    if (isAuthExpiredError(error)) throw error;
    const renewedElsewhere = findStored();
    if (renewedElsewhere) return renewedElsewhere;
    if (!(error instanceof RefreshRejectedError)) throw remembered(error);

    const current = await readRefreshToken().catch(() => null);
    if (!current || current === stored || current === sent) throw sessionEnd(error);
    appendAuthJournal("refresh_rejected_stored_token_changed", { status: error.status });
    try {
      return await install(current, await exchangeRefreshToken(current));
    } catch (second) {
      if (isAuthExpiredError(second)) throw second;
      throw second instanceof RefreshRejectedError ? sessionEnd(second) : remembered(second);
    }
  }
}

async function install(known: string, issued: IssuedTokens): Promise<SessionTokens> {
  const stored = await keepRefreshToken(known, issued.refresh);
  // Signed out, or signed in anew, while the answer was on its way: these tokens belong to a session that is over.
  if (stored === null) throw new AuthExpiredError("Нет refresh token");
  if (stored !== issued.refresh) return { access: issued.access, refresh: "" };

  writeAccessToken(
    issued.access,
    believableExpiry(issued.accessExpiresAt ?? readJwtExpiryMs(issued.access) ?? 0),
  );
  publishAccessToken(issued.access);
  lastFailure = null;
  return { access: issued.access, refresh: issued.refresh };
}

/** The refresh token that counts from now on; null when there is no session any more. */
async function keepRefreshToken(known: string, renewed: string): Promise<string | null> {
  let failure: unknown;
  for (let attempt = 1; attempt <= SAVE_ATTEMPTS; attempt++) {
    try {
      const stored = await replaceRefreshToken(known, renewed);
      unsaved = null;
      return stored;
    } catch (error) {
      failure = error;
    }
  }
  unsaved = { stored: known, renewed };
  console.error("[refreshAuth] Failed to save refresh token:", failure);
  telemetry.captureException(failure);
  return renewed;
}

function remembered(error: unknown): unknown {
  lastFailure = { at: performance.now(), error };
  appendAuthJournal("refresh_failed", describeRefreshError(error));
  return error;
}

function sessionEnd(rejection: RefreshRejectedError): AuthExpiredError {
  const savedAt = readRefreshTokenSavedAt();
  appendAuthJournal("refresh_rejected", {
    status: rejection.status,
    errorCode: rejection.errorCode,
    reason: rejection.message,
    refreshTokenAgeMs: savedAt === null ? null : Date.now() - savedAt,
  });
  if (rejection.status !== 401) return new AuthExpiredError(rejection.message);
  reportWarning("The refresh token has expired");
  return new AuthExpiredError("Refresh token истёк");
}

function reportWarning(message: string): void {
  telemetry.withScope((scope) => {
    scope.setLevel("warning");
    telemetry.captureMessage(`[refreshAuth] ${message}`);
  });
}
