import { useEffect, useEffectEvent, useRef, useState } from "react";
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

interface PopupProps<Details> {
  open?: boolean;
  onOpenChange?(isOpen: boolean, details: Details): void;
}

/** The same for a dialog, popover or menu of the kit, whoever keeps its state. Gives the props for its root. */
export function useClosePopupOnBack<Details>({ open, onOpenChange }: PopupProps<Details>, isOn = true) {
  const actionsRef = useRef<{ close(): void; unmount(): void }>(null);
  const [isOpenByItself, setOpenByItself] = useState(false);
  useCloseOnBack(isOn && (open ?? isOpenByItself), () => actionsRef.current?.close());
  return {
    actionsRef,
    onOpenChange(isOpen: boolean, details: Details) {
      if (open === undefined) setOpenByItself(isOpen);
      onOpenChange?.(isOpen, details);
    },
  };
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
