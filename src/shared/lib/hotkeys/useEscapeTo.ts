import { useEffect, useEffectEvent } from "react";
import { useNavigate } from "react-router";
import { isTypingTarget } from "./isTypingTarget";

/** Layers that Escape closes by itself. */
const OPEN_LAYERS = '[role="dialog"], [role="alertdialog"], [role="menu"]';

/** Escape leads there, unless it is meant for a layer or a field. */
export function useEscapeTo(path: string, enabled = true): void {
  const navigate = useNavigate();
  const onKeyDown = useEffectEvent((event: KeyboardEvent) => {
    if (event.key !== "Escape" || event.defaultPrevented || event.isComposing) return;
    if (isTypingTarget(document.activeElement) || document.querySelector(OPEN_LAYERS)) return;
    event.preventDefault();
    void navigate(path);
  });
  useEffect(() => {
    if (!enabled) return;
    window.addEventListener("keydown", onKeyDown);
    return () => window.removeEventListener("keydown", onKeyDown);
  }, [enabled]);
}
