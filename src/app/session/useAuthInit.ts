import { useEffect, useEffectEvent, useState } from "react";
import { useLocation, useNavigate } from "react-router";
import { useTeamsStore } from "@/entities/teams/store";
import { useViewerStore } from "@/entities/users/viewerStore";
import { nextPathAfterSignIn } from "@/features/sign-in/nextPath";
import { pageHost } from "@/shared/config/contours";
import { readJurisdictionChoice } from "@/shared/config/jurisdictionStorage";
import { hasJurisdictionChoice } from "@/shared/config/regionChoice";
import { authDebugLog } from "@/shared/lib/diagnostics/authJournal";
import { isSafeRedirectPath } from "@/shared/lib/safeUrl";
import { startAccessRefreshScheduler } from "@/shared/lib/session/accessRefreshScheduler";
import { handleAuthExpired } from "@/shared/lib/session/authExpired";
import { readRefreshToken } from "@/shared/lib/session/refreshTokenStore";
import { readAccessToken } from "@/shared/lib/storage/accessToken";
import { runInitWithRetries } from "./initWithRetries";

/** The sign-in page waits no longer than this for a session that was found. */
const SESSION_CHECK_LIMIT_MS = 5000;

/**
 * Leads who is not signed in to the sign-in page, and who is signed in away from it. `isReady` when the check of a
 * page for signed-in users has ended, whatever came out.
 */
export function useAuthInit(): { isOnAuthPage: boolean; isReady: boolean; isSessionCheckPending: boolean } {
  const navigate = useNavigate();
  const location = useLocation();
  const isOnAuthPage = location.pathname === "/login";
  const [isReady, setIsReady] = useState(false);
  const [isSessionCheckPending, setIsSessionCheckPending] = useState(
    () => isOnAuthPage && readAccessToken() !== null,
  );

  useEffect(startAccessRefreshScheduler, []);

  useEffect(() => {
    if (!isSessionCheckPending) return;
    const timer = setTimeout(() => setIsSessionCheckPending(false), SESSION_CHECK_LIMIT_MS);
    return () => clearTimeout(timer);
  }, [isSessionCheckPending]);

  const loadSession = (signal: AbortSignal) =>
    runInitWithRetries({
      initUser: useViewerStore.getState().init,
      initTeams: useTeamsStore.getState().init,
      onAuthExpired: () => handleAuthExpired("auth-init"),
      signal,
    });

  const checkAuthPage = useEffectEvent(async (signal: AbortSignal) => {
    const { hasAccess, hasRefresh, isDatabaseDown } = await findTokens();
    if (signal.aborted) return;
    const isSignedIn = isDatabaseDown ? hasAccess : hasRefresh;
    const result = isSignedIn && !enforceJurisdictionGate() ? await loadSession(signal) : "failed";
    if (signal.aborted) return;
    setIsSessionCheckPending(false);
    authDebugLog("AUTH_INIT_AUTH_PAGE_RESULT", { result });
    if (result === "success") navigate(nextPathAfterSignIn(location), { replace: true });
  });

  const checkProtectedPage = useEffectEvent(async (signal: AbortSignal) => {
    setIsSessionCheckPending(false);
    const { hasAccess, hasRefresh, isDatabaseDown } = await findTokens();
    if (signal.aborted) return;
    if (!hasAccess && !hasRefresh && !isDatabaseDown) {
      const { pathname } = location;
      const hasPlace = pathname !== "/" && isSafeRedirectPath(pathname);
      navigate(hasPlace ? `/login?next=${encodeURIComponent(pathname)}` : "/login", { replace: true });
      return;
    }
    if (enforceJurisdictionGate()) return;
    const result = await loadSession(signal);
    if (signal.aborted) return;
    authDebugLog("AUTH_INIT_PROTECTED_RESULT", { result });
    setIsReady(true);
  });

  useEffect(() => {
    const check = new AbortController();
    setIsReady(false);
    void (isOnAuthPage ? checkAuthPage(check.signal) : checkProtectedPage(check.signal));
    return () => check.abort();
  }, [isOnAuthPage]);

  return { isOnAuthPage, isReady, isSessionCheckPending };
}

async function findTokens() {
  const hasAccess = readAccessToken() !== null;
  try {
    return { hasAccess, hasRefresh: (await readRefreshToken()) !== null, isDatabaseDown: false };
  } catch {
    // Not the same as signed out: the service will tell.
    return { hasAccess, hasRefresh: false, isDatabaseDown: true };
  }
}

/** Tokens of an unknown region are of no use, and no server may see them. True when they were given up. */
function enforceJurisdictionGate(): boolean {
  if (!hasJurisdictionChoice(pageHost()) || readJurisdictionChoice()) return false;
  authDebugLog("AUTH_INIT_JURISDICTION_MISSING");
  void handleAuthExpired("jurisdiction-gate");
  return true;
}
