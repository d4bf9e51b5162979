/*
 * Checks how call chords are read from storage, judged and taken from key events, with plain
 * objects in place of real events and stored data.
 */
import { expect, test } from "vitest";
import { callHotkeyFromKeyEvent, defaultCallHotkeys, parseCallHotkeys, validateCallHotkey } from "./hotkeys";

const chord = (code: string, held: object = {}) => ({
  code,
  alt: false,
  ctrl: false,
  shift: false,
  meta: false,
  ...held,
});

test("chosen chords are kept, none too, and what can't be used gives way to the usual ones", () => {
  // The platform is given explicitly, so the expected chords don't depend on the machine that runs
  // the test.
  const usual = defaultCallHotkeys("other");
  const own = chord("F8", { alt: true });
  const { mic, audio } = usual;
  // In turn: only Shift held, a key the system doesn't take, a chord lacking some modifier flags,
  // a bare string, and nothing stored. The last differs from null, which means a chosen "none".
  const unusable = [
    chord("KeyM", { shift: true }),
    chord("ContextMenu", { ctrl: true }),
    { code: "KeyK", ctrl: true },
    "KeyK",
    undefined,
  ];
  expect(parseCallHotkeys({ mic: own, audio: null }, usual)).toEqual({ mic: own, audio: null });
  for (const stored of unusable) expect(parseCallHotkeys({ mic: stored }, usual)).toEqual({ mic, audio });
  expect(parseCallHotkeys(null, usual)).toEqual(usual);
});

test.each([
  ["KeyM", { shift: true }, "needs-modifier"],
  ["ContextMenu", { ctrl: true }, "unsupported-key"],
  ["Numpad5", { meta: true }, null],
])("%s with %o: %s", (code, held, wrong) => {
  expect(validateCallHotkey(chord(code, held))).toBe(wrong);
});

test("a chord is complete with its key, not with its modifiers", () => {
  const held = { altKey: false, ctrlKey: true, shiftKey: false, metaKey: false };
  // Ctrl itself reports `ctrlKey: true`, so only its code shows that the chord isn't finished.
  expect(callHotkeyFromKeyEvent({ code: "ControlLeft", ...held })).toBeNull();
  expect(callHotkeyFromKeyEvent({ code: "Digit1", ...held })).toEqual(chord("Digit1", { ctrl: true }));
});
