import { type ComponentType, lazy, type ReactNode, Suspense, useEffect, useState } from "react";
import { importWithRetry } from "./lazyWithRetry";

const CHECK_MS = 300;
const MAX_WAIT_MS = 5000;

let endStart = () => {};
const startIsOver = new Promise<void>((resolve) => {
  endStart = resolve;
});
let loadingAhead = 0;

/** The start is over when nothing has been loading for a moment and the browser has drawn what came. */
export function watchStart(isLoading: () => boolean): void {
  const latest = performance.now() + MAX_WAIT_MS;
  let wasQuiet = false;
  const check = () => {
    const isQuiet = !isLoading();
    const isOver = (isQuiet && wasQuiet) || performance.now() > latest;
    wasQuiet = isQuiet;
    if (!isOver) setTimeout(check, CHECK_MS);
    else if (typeof requestIdleCallback === "function") requestIdleCallback(endStart, { timeout: CHECK_MS });
    else endStart();
  };
  setTimeout(check, CHECK_MS);
}

/**
 * For what opens on a click: menus, dialogs, cards. It comes right after the first page, so that the click needn't wait
 * and works without a network too; a faster click brings it itself.
 */
export function lazyAfterStart<Props>(load: () => Promise<{ default: ComponentType<Props> }>) {
  let loading: ReturnType<typeof load> | undefined;
  const loadOnce = () => {
    loading ??= importWithRetry(load);
    return loading;
  };
  void startIsOver.then(async () => {
    loadingAhead += 1;
    await loadOnce().catch(() => {
      loading = undefined;
    });
    loadingAhead -= 1;
  });
  return lazy(loadOnce);
}

/** What is lost then nobody has asked for yet. */
export const isLoadingAhead = (): boolean => loadingAhead > 0;

/** Its children are loaded and drawn when the first page is there. */
export function AfterStart({ children }: { children: ReactNode }) {
  const [isOver, setIsOver] = useState(false);
  useEffect(() => void startIsOver.then(() => setIsOver(true)), []);
  return isOver && <Suspense>{children}</Suspense>;
}
