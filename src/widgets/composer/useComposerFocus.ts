import { type RefObject, useEffect } from "react";
import { writeTypedAhead } from "@/shared/lib/hotkeys/strayTyping";
import { focusToWrite } from "@/shared/lib/hotkeys/threadComposer";
import { useIsHandheld } from "@/shared/lib/platform/useIsHandheld";

const PRESSED_INPUTS = new Set(["button", "checkbox", "radio", "submit", "reset"]);

/** A chat that opens gives its composer the focus, but takes it from nobody who is writing or in a dialog. */
function canAutofocusComposer(active: Element | null, field: HTMLTextAreaElement | null): boolean {
  if (!field || field.disabled || field.readOnly) return false;
  // What was closed keeps the focus while it fades.
  if (!active || active === field || active.closest("[data-closed]")) return true;
  if (active.closest('[role="dialog"], [role="alertdialog"]')) return false;
  if (active instanceof HTMLInputElement) return PRESSED_INPUTS.has(active.type);
  return !active.matches("textarea, select") && !(active as HTMLElement).isContentEditable;
}

export function useComposerFocus(
  field: RefObject<HTMLTextAreaElement | null>,
  conversation: string,
  /** Whoever has dropped a file or taken one out goes on writing. */
  fileCount: number,
): void {
  const isHandheld = useIsHandheld();

  // There the keyboard would cover the chat that was just opened.
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is the change that counts.
  useEffect(() => {
    if (isHandheld) return;
    const frame = requestAnimationFrame(() => {
      if (!canAutofocusComposer(document.activeElement, field.current)) return;
      focusToWrite(field.current, { preventScroll: true });
      if (field.current) writeTypedAhead(field.current);
    });
    return () => cancelAnimationFrame(frame);
  }, [conversation, fileCount, isHandheld, field]);
}
