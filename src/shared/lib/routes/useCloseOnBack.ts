import { useEffect, useEffectEvent, useRef } from "react";
import { type BlockerFunction, useBlocker } from "react-router";

/** How to close what lies over the page, in the order of opening. */
const layers = new Set<() => void>();

/** While it is open, the browser's Back closes this and stays on the page. */
export function useCloseOnBack(isOpen: boolean, onClose: () => void): void {
  const closeLatest = useEffectEvent(onClose);
  useEffect(() => {
    if (!isOpen) return;
    const close = () => closeLatest();
    layers.add(close);
    return () => void layers.delete(close);
  }, [isOpen]);
}

/** The same for a dialog, popover or menu of the kit, which takes the answer as its `actionsRef`. */
export function useClosePopupOnBack(isOpen = false) {
  const actions = useRef<{ close(): void; unmount(): void }>(null);
  useCloseOnBack(isOpen, () => actions.current?.close());
  return actions;
}

const closeTopLayer: BlockerFunction = ({ historyAction }) => {
  const close = [...layers].at(-1);
  if (historyAction !== "POP" || !close) return false;
  // Each is asked once: one that refuses to close must not hold the user on the page.
  layers.delete(close);
  close();
  return true;
};

/** Mounted once. The router undoes the step, so the history gets no entries for layers and its depth stays true. */
export function BackClosesLayers() {
  useBlocker(closeTopLayer);
  return null;
}
