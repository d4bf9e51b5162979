import { type ComponentType, createElement, type ReactNode, useEffect, useState } from "react";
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
 * and works without a network too; a faster click brings it itself, and sees what `drawMeanwhile` gives.
 *
 * Not React's `lazy`, which draws its fallback once even for what is loaded already, and then for 300 ms.
 */
export function lazyAfterStart<Props extends object>(
  load: () => Promise<{ default: ComponentType<Props> }>,
  drawMeanwhile: (props: Props) => ReactNode = () => null,
): ComponentType<Props> {
  let loaded: ComponentType<Props> | undefined;
  let loading: Promise<void> | undefined;
  const loadOnce = () => {
    loading ??= importWithRetry(load).then(
      (module) => {
        loaded = module.default;
      },
      () => {
        loading = undefined;
      },
    );
    return loading;
  };
  void startIsOver.then(async () => {
    loadingAhead += 1;
    await loadOnce();
    loadingAhead -= 1;
  });

  return function LazyAfterStart(props) {
    const [component, setComponent] = useState(() => loaded);
    // After each drawing: what got lost on the way is asked for again with the next click.
    useEffect(() => {
      if (!component) void loadOnce().then(() => setComponent(() => loaded));
    });
    return component ? createElement(component, props) : drawMeanwhile(props);
  };
}

/** What is lost then nobody has asked for yet. */
export const isLoadingAhead = (): boolean => loadingAhead > 0;

/** Its children are drawn when the first page is there. */
export function AfterStart({ children }: { children: ReactNode }) {
  const [isOver, setIsOver] = useState(false);
  useEffect(() => void startIsOver.then(() => setIsOver(true)), []);
  return isOver && children;
}
