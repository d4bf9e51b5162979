/*
 * Keeps the chosen call chords in local storage and in step between tabs. Whatever is loaded, at
 * start or after a change in another tab, passes through `parseCallHotkeys`, so components get
 * usable chords or null.
 */
import { useEffect } from "react";
import { create } from "zustand";
import { persist } from "zustand/middleware";
import type { CallHotkeyAction, CallHotkeyBinding, CallHotkeyBindings } from "@/shared/lib/desktop/contract";
import { localJsonStorage } from "@/shared/lib/storage/localJsonStorage";
import { onLocalChangedElsewhere } from "@/shared/lib/storage/localStore";
import { asRecord } from "@/shared/lib/wire/fields";
import { defaultCallHotkeys, parseCallHotkeys } from "./hotkeys";

const KEY = "qlo.call-hotkeys.v1";

const useStore = create<{ bindings: CallHotkeyBindings }>()(
  persist(() => ({ bindings: defaultCallHotkeys() }), {
    name: KEY,
    version: 1,
    storage: localJsonStorage,
    // Replaces zustand's shallow merge, which would take stored bindings unchecked. A damaged
    // `mic` falls back to its default while a good `audio` stays.
    merge: (stored) => ({ bindings: parseCallHotkeys(asRecord(stored)?.bindings) }),
  }),
);

/** The chords that switch the user's microphone and sound in a call, as he last chose them in any tab. */
export function useCallHotkeys(): CallHotkeyBindings {
  // What the subscription returns becomes the effect's cleanup. Rehydrating runs `merge` again, so
  // another tab's value is checked as well.
  useEffect(() => onLocalChangedElsewhere(KEY, () => void useStore.persist.rehydrate()), []);
  return useStore(({ bindings }) => bindings);
}

/** Null: none. */
export const setCallHotkey = (action: CallHotkeyAction, binding: CallHotkeyBinding | null): void =>
  void useStore.setState(({ bindings }) => ({ bindings: { ...bindings, [action]: binding } }));
