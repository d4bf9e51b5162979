import { useEffect, useState } from "react";
import { findTokens } from "@/app/session/findTokens";
import { resetAppState, resetExpiredSession } from "@/app/session/resetAppState";
import { runInitWithRetries } from "@/app/session/runInitWithRetries";
import { useTeamsStore } from "@/entities/teams/store";
import { useViewerStore } from "@/entities/users/viewerStore";
import { joinedCall } from "@/features/call-session/JoinedCall";
import { startAccessRefreshScheduler } from "@/shared/lib/session/accessRefreshScheduler";
import { handleAuthExpired, setAuthExpiredListener } from "@/shared/lib/session/authExpired";
import { subscribeTokenSync } from "@/shared/lib/session/tokenSync";

type SessionState = "loading" | "ready" | "signedOut" | "failed";

/** Who calls. What another tab does with the session ends this window. */
export function useCallerSession() {
  const [state, setState] = useState<SessionState>("loading");
  const [attempt, setAttempt] = useState(0);
  useEffect(startAccessRefreshScheduler, []);
  useEffect(() => {
    setAuthExpiredListener((isWanted) => (isWanted ? resetAppState() : resetExpiredSession()));
    const unsubscribe = subscribeTokenSync(({ type }) => {
      if (type === "TOKENS_REFRESHED") return;
      setState("signedOut");
      void joinedCall()?.leave();
      window.close();
    });
    return () => {
      unsubscribe();
      setAuthExpiredListener(null);
    };
  }, []);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each attempt loads anew
  useEffect(() => {
    const loading = new AbortController();
    setState("loading");
    void loadSession(loading.signal).then((result) => {
      if (!loading.signal.aborted) setState(result);
    });
    return () => loading.abort();
  }, [attempt]);
  return { state, retry: () => setAttempt(attempt + 1) };
}

async function loadSession(signal: AbortSignal): Promise<SessionState> {
  const { hasAccess, hasRefresh, idbUnavailable } = await findTokens("CALL");
  if (!hasAccess && !hasRefresh && !idbUnavailable) return "signedOut";
  const result = await runInitWithRetries({
    initUser: useViewerStore.getState().init,
    initTeams: useTeamsStore.getState().init,
    onAuthExpired: () => handleAuthExpired("auth-init"),
    signal,
  });
  return result === "success" ? "ready" : "failed";
}
