import { useEffect } from "react";
import { useTeamsStore } from "@/entities/teams/store";
import { useViewerStore } from "@/entities/users/viewerStore";
import { authDebugLog } from "@/shared/lib/diagnostics/authJournal";
import { isBrowserOffline } from "@/shared/lib/platform/useIsOnline";
import { handleAuthExpired } from "@/shared/lib/session/authExpired";
import { isAuthExpiredError } from "@/shared/lib/session/errors";
import { clearRefreshFailure } from "@/shared/lib/session/refresh";
import type { StartLoad } from "@/shared/lib/session/startLoad";

const STUCK_LOADING_MS = 15_000;
const BOOT_RETRY_DELAYS_MS = [10_000, 20_000, 40_000];
const BOOT_RETRY_STEADY_MS = 60_000;

/** Neither there nor on its way; a load that hangs is no way. */
function isMissing({ loading, loadingStartedAt, initialized, isOutdated }: StartLoad): boolean {
  if (loading) return loadingStartedAt !== null && Date.now() - loadingStartedAt > STUCK_LOADING_MS;
  return !initialized || isOutdated;
}

const findMissing = () => [useViewerStore, useTeamsStore].filter((store) => isMissing(store.getState()));

let isRunning = false;

/** Asks again for who is signed in and for the workspaces, if the service has not told yet. */
export async function retryStart(): Promise<void> {
  clearRefreshFailure();
  const missing = findMissing();
  if (missing.length === 0 || isRunning || isBrowserOffline() || document.hidden) return;
  authDebugLog("AUTH_INIT_REVALIDATE_WAKE", {
    viewerNeedsRetry: missing.includes(useViewerStore),
    teamsNeedRetry: missing.includes(useTeamsStore),
  });
  isRunning = true;
  try {
    for (const store of missing) await store.getState().init(true);
  } catch (error) {
    // Anything else is tried again later.
    if (isAuthExpiredError(error)) void handleAuthExpired("auth-init");
  } finally {
    isRunning = false;
  }
}

/** A start that failed goes on by itself: after a while, and when the user or the network comes back. */
export function useStartRetries(isEnabled: boolean): void {
  useEffect(() => {
    if (!isEnabled) return;
    const watching = new AbortController();
    const { signal } = watching;
    window.addEventListener("online", retryStart, { signal });
    window.addEventListener("focus", retryStart, { signal });
    document.addEventListener("visibilitychange", retryStart, { signal });

    let attempt = 0;
    let timer: ReturnType<typeof setTimeout>;
    const wait = () => {
      timer = setTimeout(() => {
        attempt = findMissing().length > 0 ? attempt + 1 : 0;
        if (attempt > 0) {
          authDebugLog("AUTH_INIT_BOOT_RETRY", { attempt });
          void retryStart();
        }
        wait();
      }, BOOT_RETRY_DELAYS_MS[attempt] ?? BOOT_RETRY_STEADY_MS);
    };
    wait();
    return () => {
      watching.abort();
      clearTimeout(timer);
    };
  }, [isEnabled]);
}
