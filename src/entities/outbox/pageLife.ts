import { randomId } from "@/shared/lib/randomId";

/** Names this page for as long as it lives. Not stored, as a duplicated tab would share it. */
export const PAGE_ID = randomId("page");

let isShown = false;

/** From here on other windows can tell that this page lives: the browser takes the lock from a page that is gone. */
export function showPageLife(): void {
  if (isShown) return;
  isShown = true;
  void navigator.locks?.request(lockOf(PAGE_ID), () => new Promise(() => {}));
}

/**
 * Runs the work when that page is closed, loaded anew or has crashed; never in two windows at once. Browsers without
 * locks can't tell, and run it now. A window may see late what another one has stored: the next one waits for what the
 * work returns.
 */
export async function afterPageLife(page: string, work: () => unknown, signal: AbortSignal): Promise<void> {
  if (navigator.locks) await navigator.locks.request(lockOf(page), { signal }, work);
  else await work();
}

const restarts = new Set<() => void>();

/** When there is more to find than at the start. */
export function repeatVisits(): void {
  for (const restart of restarts) restart();
}

/** Starts the work now, and anew whenever the user comes back to this window: he may have closed another one. */
export function startAtEachVisit(start: () => () => void): () => void {
  let stop = start();
  const restart = () => {
    stop();
    stop = start();
  };
  window.addEventListener("focus", restart);
  restarts.add(restart);
  return () => {
    restarts.delete(restart);
    window.removeEventListener("focus", restart);
    stop();
  };
}

/**
 * The same for what looks after pages that end, until the user leaves this window: one that is loaded anew in another
 * window takes up its own.
 */
export const followAtEachVisit = (follow: (signal: AbortSignal) => void): (() => void) =>
  startAtEachVisit(() => {
    const watching = new AbortController();
    const stop = () => watching.abort();
    follow(watching.signal);
    window.addEventListener("blur", stop, { signal: watching.signal });
    return stop;
  });

const lockOf = (page: string) => `qlo-page:${page}`;
