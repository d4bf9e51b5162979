/*
 * Defines what a call chord is: a physical key code plus four modifier flags. Chords come from the
 * platform's defaults, from a key press or from storage; stored ones must pass
 * `validateCallHotkey`, and each that fails is replaced by the usual one for its action alone.
 */
import type { CallHotkeyAction, CallHotkeyBinding, CallHotkeyBindings } from "@/shared/lib/desktop/contract";
import { keyFromCode } from "@/shared/lib/hotkeys/systemKeys";
import { getHotkeyPlatform } from "@/shared/lib/platform/operatingSystem";
import { asRecord } from "@/shared/lib/wire/fields";
import { filledText, flag, record } from "@/shared/lib/wire/record";

export const CALL_HOTKEY_ACTIONS: readonly CallHotkeyAction[] = ["mic", "audio"];

export function defaultCallHotkeys(platform = getHotkeyPlatform()): CallHotkeyBindings {
  const isMac = platform === "mac";
  // Cmd+Shift on a Mac, Ctrl+Shift elsewhere: "other" gives Ctrl+Shift+M for `mic`.
  const chord = (code: string) => ({ code, alt: false, ctrl: !isMac, shift: true, meta: isMac });
  return { mic: chord("KeyM"), audio: chord("KeyD") };
}

/** Null while only modifiers are held. */
export function callHotkeyFromKeyEvent(
  event: Pick<KeyboardEvent, "code" | "altKey" | "ctrlKey" | "shiftKey" | "metaKey">,
): CallHotkeyBinding | null {
  const { code, altKey: alt, ctrlKey: ctrl, shiftKey: shift, metaKey: meta } = event;
  // Modifier keys fire keydown too, for instance with code "ShiftLeft"; without this check the
  // chord would be taken before its real key is pressed.
  const isModifier = /^(Shift|Control|Alt|Meta|OS)(Left|Right)?$/.test(code);
  return code && !isModifier ? { code, alt, ctrl, shift, meta } : null;
}

/** What is wrong with a chord: the system takes some keys only, and none that also writes. */
export function validateCallHotkey({ code, ctrl, meta, alt }: CallHotkeyBinding) {
  if (keyFromCode(code) === null) return "unsupported-key";
  // Shift alone isn't enough, since Shift+M still types a letter. The key is checked first, so an
  // unsupported key is reported even if a modifier is missing too.
  return ctrl || meta || alt ? null : "needs-modifier";
}

/**
 * Two nulls are equal, as every compared field is undefined on both sides; null and a chord differ
 * already by code.
 */
export const sameCallHotkey = (one: CallHotkeyBinding | null, other: CallHotkeyBinding | null): boolean =>
  one?.code === other?.code &&
  (["alt", "ctrl", "shift", "meta"] as const).every((modifier) => one?.[modifier] === other?.[modifier]);

const parseBinding = record({
  code: filledText("code"),
  alt: flag("alt"),
  ctrl: flag("ctrl"),
  shift: flag("shift"),
  meta: flag("meta"),
});

/** Null is the user's own choice: no chord. What can't be used gives way to the usual one. */
export function parseCallHotkeys(stored: unknown, usual = defaultCallHotkeys()): CallHotkeyBindings {
  const bindings = asRecord(stored);
  const parse = (action: CallHotkeyAction) => {
    // Must come before parsing: a null that reached `parseBinding` couldn't be told from damaged
    // data, and a chord the user switched off would return.
    if (bindings?.[action] === null) return null;
    const binding = parseBinding(bindings?.[action]);
    return binding && validateCallHotkey(binding) === null ? binding : usual[action];
  };
  return { mic: parse("mic"), audio: parse("audio") };
}
