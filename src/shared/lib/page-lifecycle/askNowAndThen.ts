import { isDocumentVisible } from "./useDocumentVisible";

const EVERY_MS = 3 * 60_000;

/** For news that no event tells: asks when the window gets the focus, and every few minutes while it is seen. */
export function askNowAndThen(ask: () => unknown): () => void {
  const askIfSeen = () => {
    if (isDocumentVisible()) ask();
  };
  const timer = setInterval(askIfSeen, EVERY_MS);
  window.addEventListener("focus", askIfSeen);
  return () => {
    clearInterval(timer);
    window.removeEventListener("focus", askIfSeen);
  };
}
