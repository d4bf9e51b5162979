import { useEffect, useEffectEvent } from "react";
import { getHotkeyPlatform } from "../platform/operatingSystem";
import {
  getHotkeyDefinition,
  type HotkeyCombo,
  type HotkeyId,
  matchesCombo,
  resolveHotkeyCombo,
} from "./hotkeys";
import { isTypingTarget, takesText } from "./isTypingTarget";

interface HotkeyOptions extends Partial<HotkeyCombo> {
  code: string;
  onTrigger(): void;
  enabled?: boolean;
  /** Leaves the key to the text field that has the focus. */
  skipIfTyping?: boolean;
  /** Not to the message composer, where the focus rests all day. */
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
      if (!matchesCombo(event, { code, alt, ctrl, shift, meta })) return;
      if (skipIfTyping && (inComposer ? isTypingTarget : takesText)(event.target)) return;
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
