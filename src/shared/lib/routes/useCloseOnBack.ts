import { useEffect, useEffectEvent, useRef, useState } from "react";
import { type BlockerFunction, useBlocker, useLocation } from "react-router";
import { leaveField } from "../gestures/leaveField";

/** How to close what lies over the page, in the order of opening. */
const layers = new Set<() => void>();

export const hasOpenLayer = () => layers.size > 0;

/** While it is open, the browser's Back closes this and stays on the page. */
export function useCloseOnBack(isOpen: boolean, onClose: () => void): void {
  const closeLatest = useEffectEvent(onClose);
  useEffect(() => {
    if (!isOpen) return;
    const close = () => closeLatest();
    layers.add(close);
    layFloor();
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

/** Each is asked once: one that refuses to close must not hold the user on the page. */
function closeTopLayer(): boolean {
  leaveField();
  const close = [...layers].at(-1);
  if (!close) return false;
  layers.delete(close);
  close();
  return true;
}

const blockBack: BlockerFunction = ({ historyAction }) => historyAction === "POP" && closeTopLayer();

/** Mounted once. The router undoes the step, so the history gets no entries for layers and its depth stays true. */
export function BackClosesLayers() {
  useBlocker(blockBack);
  const location = useLocation();
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs for each page
  useEffect(() => {
    isOnFirstPage = readState()?.idx === 0;
  }, [location]);
  return null;
}

/** What the router and this file keep in an entry of the history. */
interface HistoryState {
  /** The router's count of entries, from 0. */
  idx?: number;
  isFloor?: boolean;
  isAboveFloor?: boolean;
}

const readState = (): HistoryState | null => history.state;

/**
 * Back on the first page of a tab leaves the client, and nobody could close anything then. So an entry of the same
 * page is put below it. Browsers heed only entries that were made by a click, like the one that opens a layer.
 */
function layFloor(): void {
  const state = readState();
  if (state?.idx !== 0 || state.isAboveFloor) return;
  history.replaceState({ ...state, isFloor: true }, "");
  history.pushState({ ...state, isFloor: false, isAboveFloor: true }, "");
}

let isOnFirstPage = false;
let isOnFloor = false;

/** To be called before the router listens: for it, the first page and the floor are one entry. */
export function hideFloor(): void {
  window.addEventListener("popstate", (event) => {
    const cameFromFloor = isOnFloor;
    const state = readState();
    isOnFloor = isOnFirstPage && state?.isFloor === true;
    if (isOnFloor) {
      if (closeTopLayer()) history.forward();
      else history.back();
    }
    if (isOnFloor || (cameFromFloor && state?.idx === 0)) event.stopImmediatePropagation();
  });
}
