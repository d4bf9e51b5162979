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
 * locks can't tell, and run it now. A window may not yet see what the one before it has stored: two of them can then
 * offer the same message, which the service takes only once.
 */
export async function afterPageLife(page: string, work: () => void, signal: AbortSignal): Promise<void> {
  if (navigator.locks) await navigator.locks.request(lockOf(page), { signal }, work);
  else work();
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

const lockOf = (page: string) => `qlo-page:${page}`;
