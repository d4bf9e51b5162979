import { isAbortError, sleepWithSignal } from "@/shared/lib/async/abort";
import { isAuthExpiredError } from "@/shared/lib/session/errors";

const AUTH_INIT_RETRY_DELAYS_MS = [2000, 5000];

type InitResult = "success" | "aborted" | "auth_expired" | "failed";

interface InitOptions {
  initUser: () => Promise<void>;
  initTeams: () => Promise<void>;
  onAuthExpired: () => Promise<void>;
  signal: AbortSignal;
  retryDelaysMs?: readonly number[];
}

/** Loads who is signed in and the workspaces. */
export async function runInitWithRetries({
  initUser,
  initTeams,
  onAuthExpired,
  signal,
  retryDelaysMs = AUTH_INIT_RETRY_DELAYS_MS,
}: InitOptions): Promise<InitResult> {
  for (let attempt = 0; !signal.aborted; attempt++) {
    try {
      await initUser();
      if (signal.aborted) break;
      await initTeams();
      return "success";
    } catch (error) {
      if (signal.aborted || isAbortError(error)) break;
      if (isAuthExpiredError(error)) {
        await onAuthExpired();
        return "auth_expired";
      }
      const delay = retryDelaysMs[attempt];
      if (delay === undefined) return "failed";
      await sleepWithSignal(delay, signal).catch(() => {});
    }
  }
  return "aborted";
}
