import { withTimeout } from "../async/abort";
import { appendAuthJournal, authDebugLog } from "../diagnostics/authJournal";
import { toPageAddress } from "../routes/pageAddress";
import { isSafeRedirectPath } from "../safeUrl";
import { clearAccessToken } from "../storage/accessToken";
import { getSessionHooks, runSignOutSteps } from "./hooks";
import { resetRefreshState } from "./refresh";
import { clearTokens, compareStoredSession } from "./refreshTokenStore";
import { broadcastSignOut } from "./tokenSync";

type Cleanup = () => void | Promise<void>;

/** The sources of an end that another tab announced. */
const OTHER_TABS = ["broadcast:sign_out", "broadcast:expired"];
/** Where somebody was leaving anyway when it turned out that his session had expired before. */
const WANTED = ["broadcast:sign_out", "auth-api", "delete-account"];
const SIGN_IN_GRACE_MS = 5000;
const STEP_LIMIT_MS = 5000;

let authExpiredListener: ((isWanted: boolean) => Promise<void>) | null = null;
let graceEndsAt = 0;
let running: Promise<void> | null = null;

class AuthExpiredStepTimeoutError extends Error {
  override readonly name = "AuthExpiredStepTimeoutError";

  constructor(step: string) {
    super(`Auth-expired cleanup step timed out: ${step}`);
  }
}

/** The clean-up of the app root; at most one. `isWanted`: the user has signed out, here or in another tab. */
export function setAuthExpiredListener(listener: typeof authExpiredListener): void {
  authExpiredListener = listener;
}

/** Called right after a sign-in has stored its tokens: an older failure must not undo it. */
export function markFreshLogin(): void {
  graceEndsAt = Date.now() + SIGN_IN_GRACE_MS;
}

/** Forgets the session and goes to the sign-in page, once for all callers. */
export async function handleAuthExpired(source = "unknown"): Promise<void> {
  if (Date.now() < graceEndsAt) {
    authDebugLog("HANDLE_AUTH_EXPIRED_SKIPPED_GRACE", { source });
    appendAuthJournal("logout_skipped_fresh_login", { source });
    return;
  }
  if (running) {
    authDebugLog("HANDLE_AUTH_EXPIRED_JOIN_INFLIGHT", { source });
    return running;
  }
  authDebugLog("HANDLE_AUTH_EXPIRED_START", { source });
  appendAuthJournal("logout", { source });
  running = endSession(source).finally(() => {
    running = null;
  });
  return running;
}

async function endSession(source: string): Promise<void> {
  const startedAt = Date.now();
  const isWanted = WANTED.includes(source);
  if (!OTHER_TABS.includes(source)) broadcastSignOut({ isExpired: !isWanted });
  await runStep("signOutSteps", runSignOutSteps);
  authDebugLog("HANDLE_AUTH_EXPIRED_BEFORE_CLEAR");
  const cleanUp = authExpiredListener;
  if (cleanUp) await runStep("authExpiredListener", () => cleanUp(isWanted));
  else console.warn("[authSession] authExpiredListener is null — cleanup may be incomplete");

  const stored = await compareStoredSession(startedAt);
  // Quicker than these steps, somebody has signed in again, or a sign-out has gone on to the next saved account.
  if (stored === "newer") {
    location.reload();
    return;
  }
  // Else another tab has seen to it, or has put the account aside, which this one may still take for the active one.
  if (stored === "older") {
    await runStep("forgetActiveSavedAccount", () => getSessionHooks().forgetActiveSavedAccount());
    await runStep("clearTokens", clearTokens);
  }
  resetRefreshState();
  clearAccessToken();
  openSignInPage();
}

/** A step that fails or hangs must not keep the user on a page with a dead session. */
async function runStep(name: string, step: Cleanup): Promise<void> {
  try {
    await withTimeout((async () => step())(), STEP_LIMIT_MS, () => new AuthExpiredStepTimeoutError(name));
  } catch (error) {
    console.error(`[authSession] ${name} error:`, error);
  }
}

function openSignInPage(): void {
  const { pathname, search } = location;
  if (pathname === "/login") return;
  const place = toPageAddress(pathname + search, getSessionHooks().pageWorkspace());
  const loginUrl = isSafeRedirectPath(place) ? `/login?next=${encodeURIComponent(place)}` : "/login";
  authDebugLog("HANDLE_AUTH_EXPIRED_REDIRECT", { loginUrl });
  location.replace(loginUrl);
}
