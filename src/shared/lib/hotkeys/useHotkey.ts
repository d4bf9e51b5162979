import { useEffect, useEffectEvent } from "react";
import { getHotkeyPlatform } from "../platform/operatingSystem";
import {
  getHotkeyDefinition,
  type HotkeyCombo,
  type HotkeyId,
  matchesCombo,
  resolveHotkeyCombo,
} from "./hotkeys";
import { isTypingTarget, takesText, writesSign } from "./isTypingTarget";

interface HotkeyOptions extends Partial<HotkeyCombo> {
  code: string;
  onTrigger(): void;
  enabled?: boolean;
  /** Leaves the key to the text field that has the focus. */
  skipIfTyping?: boolean;
  /** Not to the message composer, where the focus rests all day, unless the key writes there. */
  inComposer?: boolean;
  capture?: boolean;
}

export function useHotkey({
  code,
  alt = false,
  ctrl = false,
  shift = false,
  meta = false,
  onTrigger,
  enabled = true,
  skipIfTyping = true,
  inComposer = false,
  capture = false,
}: HotkeyOptions): void {
  const trigger = useEffectEvent(onTrigger);
  useEffect(() => {
    if (!enabled) return;
    const onKeyDown = (event: KeyboardEvent) => {
      // A field has found a use for it.
      if (event.defaultPrevented || !matchesCombo(event, { code, alt, ctrl, shift, meta })) return;
      const isTaken = inComposer && !writesSign(event) ? isTypingTarget : takesText;
      if (skipIfTyping && isTaken(event.target)) return;
      event.preventDefault();
      trigger();
    };
    window.addEventListener("keydown", onKeyDown, capture);
    return () => window.removeEventListener("keydown", onKeyDown, capture);
  }, [code, alt, ctrl, shift, meta, enabled, skipIfTyping, inComposer, capture]);
}

/** A shortcut of the table. It holds everywhere but in text fields, unless told otherwise. */
export function useAppHotkey(
  id: HotkeyId,
  onTrigger: () => void,
  options: Pick<HotkeyOptions, "enabled" | "inComposer"> = {},
): void {
  useHotkey({ ...resolveHotkeyCombo(getHotkeyDefinition(id), getHotkeyPlatform()), onTrigger, ...options });
}
