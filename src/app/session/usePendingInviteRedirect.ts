import { useEffect, useEffectEvent, useRef } from "react";
import { matchPath, useLocation, useNavigate } from "react-router";
import { readPendingInviteKey, savePendingInviteKey } from "@/entities/invites/pendingKey";
import { authDebugLog } from "@/shared/lib/diagnostics/authJournal";
import { TEAM_INVITE_ROUTE, teamInvitePath } from "@/shared/lib/routes/paths";
import { findTokens } from "./findTokens";

/** Whoever had to sign in first is brought back to the invitation that he came for, once. */
export function usePendingInviteRedirect(isOnAuthPage: boolean): void {
  const navigate = useNavigate();
  const { pathname } = useLocation();
  const followedKey = useRef<string>(null);

  const follow = useEffectEvent(async (signal: AbortSignal) => {
    const openedKey = matchPath(TEAM_INVITE_ROUTE, pathname)?.params.key;
    if (openedKey) savePendingInviteKey(openedKey);
    const key = isOnAuthPage ? null : readPendingInviteKey();
    if (!key || openedKey === key || followedKey.current === key) {
      if (!key) followedKey.current = null;
      return;
    }
    const { hasAccess, hasRefresh } = await findTokens("INVITE");
    if (signal.aborted || !(hasAccess || hasRefresh)) return;
    followedKey.current = key;
    authDebugLog("INVITE_NAVIGATE_ACCEPT");
    void navigate(teamInvitePath(key), { replace: true });
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs for each page
  useEffect(() => {
    const leaving = new AbortController();
    void follow(leaving.signal);
    return () => leaving.abort();
  }, [pathname, isOnAuthPage]);
}
