import type { CallHotkeyBinding, CallHotkeyBindings } from "../../src/shared/lib/desktop/contract.ts";
import { keyFromCode } from "../../src/shared/lib/hotkeys/systemKeys.ts";
import { isObject } from "../../src/shared/lib/wire/fields.ts";

/** Both may ask for the same chord: the first one gets it. */
export const ACTIONS = ["mic", "audio"] as const;

const LONGEST_CODE = 32;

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
