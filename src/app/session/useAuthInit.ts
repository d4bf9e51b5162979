import { useEffect, useEffectEvent, useState } from "react";
import { useLocation, useNavigate } from "react-router";
import { askForTeamsAhead } from "@/entities/teams/api";
import { useTeamsStore } from "@/entities/teams/store";
import { inSomeWorkspace, readEntryWorkspace } from "@/entities/teams/workspaceEntry";
import { useViewerStore } from "@/entities/users/viewerStore";
import { setSessionEnding, useIsSessionEnding } from "@/features/accounts/sessionTransition";
import { nextPathAfterSignIn } from "@/features/sign-in/nextPath";
import { pageHost } from "@/shared/config/contours";
import { readJurisdictionChoice } from "@/shared/config/jurisdictionStorage";
import { hasJurisdictionChoice } from "@/shared/config/regionChoice";
import { authDebugLog } from "@/shared/lib/diagnostics/authJournal";
import { toPageAddress } from "@/shared/lib/routes/pageAddress";
import { isSafeRedirectPath } from "@/shared/lib/safeUrl";
import { startAccessRefreshScheduler } from "@/shared/lib/session/accessRefreshScheduler";
import { handleAuthExpired } from "@/shared/lib/session/authExpired";
import { isAuthExpiredError } from "@/shared/lib/session/errors";
import { readAccessToken } from "@/shared/lib/storage/accessToken";
import { findTokens } from "./findTokens";
import { lastLocationStore } from "./lastLocationStore";
import { runInitWithRetries } from "./runInitWithRetries";
import { useStartRetries } from "./startRetries";

/** The sign-in page waits no longer than this for a session that was found. */
const SESSION_CHECK_LIMIT_MS = 5000;

interface AuthInit {
  isOnAuthPage: boolean;
  /** The check of a page for signed-in users has ended, whatever came out. */
  authInitComplete: boolean;
  /** The sign-in page waits for a session that was found. */
  sessionCheckPending: boolean;
  /** The sign-in page is about to come. */
  isSessionEnding: boolean;
}

/** Leads who is not signed in to the sign-in page, and who is signed in away from it. */
export function useAuthInit(teamTokenError: Error | null): AuthInit {
  const navigate = useNavigate();
  const location = useLocation();
  const isOnAuthPage = location.pathname === "/login";
  const [authInitComplete, setAuthInitComplete] = useState(false);
  const [sessionCheckPending, setSessionCheckPending] = useState(
    () => isOnAuthPage && readAccessToken() !== null,
  );

  const isSessionEnding = useIsSessionEnding();
  useEffect(() => {
    if (isOnAuthPage && isSessionEnding) setSessionEnding(false);
  }, [isOnAuthPage, isSessionEnding]);

  useEffect(startAccessRefreshScheduler, []);
  useStartRetries(!isOnAuthPage);

  useEffect(() => {
    if (!isAuthExpiredError(teamTokenError)) return;
    authDebugLog("HANDLE_AUTH_EXPIRED_TRIGGER", {
      source: "useAuthInit:teamTokenError",
      errorName: teamTokenError?.name,
    });
    void handleAuthExpired("team-token");
  }, [teamTokenError]);

  useEffect(() => {
    if (!sessionCheckPending) return;
    const timer = setTimeout(() => setSessionCheckPending(false), SESSION_CHECK_LIMIT_MS);
    return () => clearTimeout(timer);
  }, [sessionCheckPending]);

  const loadSession = (signal: AbortSignal) => {
    // An answer that nobody takes would pass for a new one later.
    if (!useTeamsStore.getState().initialized) askForTeamsAhead();
    return runInitWithRetries({
      initUser: useViewerStore.getState().init,
      initTeams: useTeamsStore.getState().init,
      onAuthExpired: () => handleAuthExpired("auth-init"),
      signal,
    });
  };

  const checkAuthPage = useEffectEvent(async (signal: AbortSignal) => {
    const { hasAccess, hasRefresh, idbUnavailable } = await findTokens("AUTH_INIT_AUTH_PAGE");
    if (signal.aborted) return;
    const isSignedIn = idbUnavailable ? hasAccess : hasRefresh;
    const result = isSignedIn && !enforceJurisdictionGate() ? await loadSession(signal) : "failed";
    if (signal.aborted) return;
    setSessionCheckPending(false);
    authDebugLog("AUTH_INIT_AUTH_PAGE_RESULT", { result });
    if (result !== "success") return;
    const target = nextPathAfterSignIn(location, lastLocationStore.read());
    authDebugLog("AUTH_INIT_AUTH_PAGE_REDIRECT", { target });
    navigate(target, { replace: true, state: inSomeWorkspace });
  });

  const checkProtectedPage = useEffectEvent(async (signal: AbortSignal) => {
    setSessionCheckPending(false);
    const { hasAccess, hasRefresh, idbUnavailable } = await findTokens("AUTH_INIT_PROTECTED");
    if (signal.aborted) return;
    if (!hasAccess && !hasRefresh && !idbUnavailable) {
      // The query too: it says which payment the bank has sent somebody back from.
      const place = location.pathname + location.search;
      const hasPlace = place !== "/" && isSafeRedirectPath(place);
      const next = encodeURIComponent(toPageAddress(place, readEntryWorkspace()));
      const loginUrl = hasPlace ? `/login?next=${next}` : "/login";
      authDebugLog("AUTH_INIT_REDIRECT_LOGIN", { loginUrl });
      navigate(loginUrl, { replace: true });
      return;
    }
    if (enforceJurisdictionGate()) return;
    const result = await loadSession(signal);
    if (signal.aborted) return;
    authDebugLog("AUTH_INIT_PROTECTED_RESULT", { result });
    setAuthInitComplete(true);
  });

  useEffect(() => {
    const check = new AbortController();
    setAuthInitComplete(false);
    void (isOnAuthPage ? checkAuthPage(check.signal) : checkProtectedPage(check.signal));
    return () => check.abort();
  }, [isOnAuthPage]);

  return { isOnAuthPage, authInitComplete, sessionCheckPending, isSessionEnding };
}

/** Tokens of an unknown region are of no use, and no server may see them. True when they were given up. */
function enforceJurisdictionGate(): boolean {
  if (!hasJurisdictionChoice(pageHost()) || readJurisdictionChoice()) return false;
  authDebugLog("AUTH_INIT_JURISDICTION_MISSING");
  void handleAuthExpired("jurisdiction-gate");
  return true;
}
