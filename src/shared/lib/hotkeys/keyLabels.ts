import type { HotkeyPlatform } from "../platform/operatingSystem";
import type { HotkeyCombo } from "./hotkeys";

const MODIFIERS = {
  ctrl: ["⌃", "Ctrl"],
  alt: ["⌥", "Alt"],
  shift: ["⇧", "Shift"],
  meta: ["⌘", "Win"],
} as const;

const KEYS = new Map(
  Object.entries({
    ArrowUp: "↑",
    ArrowDown: "↓",
    ArrowLeft: "←",
    ArrowRight: "→",
    Comma: ",",
    Period: ".",
    Slash: "/",
    Backslash: "\\",
    Semicolon: ";",
    Quote: "'",
    BracketLeft: "[",
    BracketRight: "]",
    Minus: "-",
    Equal: "=",
    Backquote: "`",
  }),
);

/** What stands on the keys of a shortcut, one text for each. */
export function hotkeyLabelParts(combo: HotkeyCombo, platform: HotkeyPlatform): string[] {
  const held = (["ctrl", "alt", "shift", "meta"] as const).filter((modifier) => combo[modifier]);
  const key =
    KEYS.get(combo.code) ?? combo.code.replace(/^(Key|Digit)(?=.$)/, "").replace(/^Numpad(?=\d$)/, "Num ");
  return [...held.map((modifier) => MODIFIERS[modifier][platform === "mac" ? 0 : 1]), key];
}
