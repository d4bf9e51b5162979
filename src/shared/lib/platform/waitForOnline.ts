import { createAbortError } from "../async/abort";
import { isBrowserOffline } from "./useIsOnline";

const POLL_MS = 15_000;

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
