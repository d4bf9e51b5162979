import { expect, test, vi } from "vitest";
import { createCallHotkeysRegistrar } from "./callHotkeysRegistrar.ts";
import { chordToAccelerator } from "./hotkeyChords.ts";

const chord = (code: string, ...keys: ("alt" | "ctrl" | "shift" | "meta")[]) => ({
  code,
  alt: false,
  ctrl: false,
  shift: false,
  meta: false,
  ...Object.fromEntries(keys.map((key) => [key, true])),
});

test.each([
  [chord("KeyM", "meta", "shift"), "Command+Shift+M", "Super+Shift+M"],
  [chord("Numpad5", "ctrl", "alt"), "Control+Alt+num5", "Control+Alt+num5"],
  [chord("F24", "alt"), "Alt+F24", "Alt+F24"],
  [chord("ArrowUp", "ctrl"), "Control+Up", "Control+Up"],
  [chord("Digit0", "ctrl"), "Control+0", "Control+0"],
  [chord("KeyM", "shift"), null, null],
  [chord("F25", "ctrl"), null, null],
  [chord("Escape", "ctrl"), null, null],
  [chord("NumpadAdd", "ctrl"), null, null],
  [chord("constructor", "ctrl"), null, null],
])("%o is %s on a Mac, %s elsewhere", (keys, mac, other) => {
  expect([chordToAccelerator(keys, "darwin"), chordToAccelerator(keys, "win32")]).toEqual([mac, other]);
});

function open(isTaken = (_accelerator: string) => false) {
  const held = new Map<string, () => void>();
  const onTrigger = vi.fn();
  const hotkeys = createCallHotkeysRegistrar({
    platform: "linux",
    onTrigger,
    shortcuts: {
      register: (accelerator, press) => !isTaken(accelerator) && Boolean(held.set(accelerator, press)),
      unregister: (accelerator) => void held.delete(accelerator),
    },
  });
  return { hotkeys, held, onTrigger };
}

test("the chords belong to other programs, except during a call", () => {
  const { hotkeys, held, onTrigger } = open();
  const bindings = { mic: chord("KeyM", "ctrl"), audio: chord("KeyD", "ctrl") };
  expect(hotkeys.setBindings(bindings)).toEqual({ mic: "registered", audio: "registered" });
  expect(held.size).toBe(0);

  hotkeys.setCallWindowActive(true);
  held.get("Control+D")?.();
  expect(onTrigger).toHaveBeenCalledExactlyOnceWith("audio");
  hotkeys.setBindings({ ...bindings, audio: null });
  expect([...held.keys()]).toEqual(["Control+M"]);
  hotkeys.setCallWindowActive(false);
  expect(held.size).toBe(0);
});

test("a chord that can't be had is told, and never the other's", () => {
  const { hotkeys } = open((accelerator) => accelerator === "Control+T");
  const same = chord("KeyM", "ctrl");
  expect(hotkeys.setBindings({ mic: same, audio: same })).toEqual({
    mic: "registered",
    audio: "unavailable",
  });
  expect(hotkeys.setBindings({ mic: chord("KeyT", "ctrl"), audio: chord("KeyM", "shift") })).toEqual({
    mic: "unavailable",
    audio: "unavailable",
  });
});

test.each([
  7,
  null,
  { mic: { code: "KeyM" }, audio: "KeyD" },
  { mic: { ...chord("KeyM", "ctrl"), alt: 1 }, audio: chord("K".repeat(33), "ctrl") },
])("%o is no chord", (payload) => {
  expect(open().hotkeys.setBindings(payload)).toEqual({ mic: "disabled", audio: "disabled" });
});
