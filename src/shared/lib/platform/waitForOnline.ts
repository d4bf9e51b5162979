import { createAbortError, sleepWithSignal } from "../async/abort";
import { isBrowserOffline } from "./useIsOnline";

const POLL_MS = 15_000;
const RETURN_TRIES = 60;
const NEXT_TRY_MS = 1000;

/** No wait where there is a network. Some browsers forget to tell that it is back, so it is also looked up. */
export function waitForOnline(signal?: AbortSignal): Promise<void> {
  return new Promise((resolve, reject) => {
    const settle = (finish: () => void) => {
      clearInterval(poll);
      window.removeEventListener("online", check);
      signal?.removeEventListener("abort", cancel);
      finish();
    };
    const check = () => {
      if (!isBrowserOffline()) settle(resolve);
    };
    const cancel = () => settle(() => reject(createAbortError()));
    const poll = setInterval(check, POLL_MS);
    window.addEventListener("online", check);
    signal?.addEventListener("abort", cancel);
    if (signal?.aborted) cancel();
    else check();
  });
}

/**
 * What is asked for without a network waits for one. That may carry nothing at first: while `send` gives null it is
 * tried again. It should give an answer once it `isLast`, unless it knows what is still to come.
 */
export async function sendOnline<Answer>(
  send: (isLast: boolean) => Promise<Answer | null>,
  signal?: AbortSignal,
  tries = isBrowserOffline() ? RETURN_TRIES : 0,
): Promise<Answer> {
  for (let triesLeft = tries; ; triesLeft--) {
    await waitForOnline(signal);
    const answer = await send(triesLeft <= 0);
    if (answer !== null) return answer;
    await sleepWithSignal(NEXT_TRY_MS, signal);
  }
}
