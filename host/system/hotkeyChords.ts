import type { CallHotkeyBinding, CallHotkeyBindings } from "../../src/shared/lib/desktop/contract.ts";
import { isObject } from "../../src/shared/lib/wire/fields.ts";

/** Both may ask for the same chord: the first one gets it. */
export const ACTIONS = ["mic", "audio"] as const;

const LONGEST_CODE = 32;

const KEY_NAMES: Record<string, string> = {
  ...{ Space: "Space", Enter: "Return", Tab: "Tab", Backspace: "Backspace", Delete: "Delete" },
  ...{ Insert: "Insert", Home: "Home", End: "End", PageUp: "PageUp", PageDown: "PageDown" },
  ...{ ArrowUp: "Up", ArrowDown: "Down", ArrowLeft: "Left", ArrowRight: "Right" },
  ...{ Minus: "-", Equal: "=", BracketLeft: "[", BracketRight: "]", Semicolon: ";", Quote: "'" },
  ...{ Backquote: "`", Backslash: "\\", Comma: ",", Period: ".", Slash: "/" },
};

/** The system's name of a physical key; null for one that can't be part of a system-wide shortcut. */
function keyFromCode(code: string): string | null {
  if (/^F([1-9]|1\d|2[0-4])$/.test(code)) return code;
  const [, letter, digit, numpad] = /^(?:Key([A-Z])|Digit(\d)|Numpad(\d))$/.exec(code) ?? [];
  if (letter || digit) return letter ?? digit ?? null;
  if (numpad) return `num${numpad}`;
  return Object.hasOwn(KEY_NAMES, code) ? (KEY_NAMES[code] ?? null) : null;
}

/** Shift alone is not enough: the key would be taken from every other program. */
export function chordToAccelerator(
  chord: CallHotkeyBinding | null,
  platform: NodeJS.Platform,
): string | null {
  const key = chord && keyFromCode(chord.code);
  if (!key || !(chord.ctrl || chord.meta || chord.alt)) return null;
  return [
    chord.ctrl && "Control",
    chord.meta && (platform === "darwin" ? "Command" : "Super"),
    chord.alt && "Alt",
    chord.shift && "Shift",
    key,
  ]
    .filter(Boolean)
    .join("+");
}

export function sanitizeBindings(payload: unknown): CallHotkeyBindings {
  const given = isObject(payload) ? payload : {};
  return { mic: parseChord(given.mic), audio: parseChord(given.audio) };
}

function parseChord(value: unknown): CallHotkeyBinding | null {
  if (!isObject(value)) return null;
  const { code, alt, ctrl, shift, meta } = value;
  if (typeof code !== "string" || !code || code.length > LONGEST_CODE) return null;
  const modifiers = { alt, ctrl, shift, meta };
  const areValid = Object.values(modifiers).every((one) => typeof one === "boolean");
  return areValid ? ({ code, ...modifiers } as CallHotkeyBinding) : null;
}
