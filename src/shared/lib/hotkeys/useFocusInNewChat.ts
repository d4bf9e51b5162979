import { useEffect, useRef } from "react";
import { useIsHandheld } from "../platform/useIsHandheld";
import { findThreadComposer } from "./threadComposer";

/** Where the focus goes when a dialog closes: into the chat that it has led to, else back to where it was. */
export function useFocusInNewChat(isOpen: boolean) {
  const isHandheld = useIsHandheld();
  const openedOn = useRef("");
  useEffect(() => {
    if (isOpen) openedOn.current = location.pathname;
  }, [isOpen]);
  const finalFocus = (): HTMLElement | boolean => {
    if (location.pathname === openedOn.current) return true;
    // On a phone the keyboard would cover the chat.
    return (!isHandheld && findThreadComposer()) || false;
  };
  /** For a chat that may have been open already, so that the address doesn't tell. */
  const markChatChosen = () => {
    openedOn.current = "";
  };
  return { finalFocus, markChatChosen };
}
