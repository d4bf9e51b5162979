import { useCallback, useSyncExternalStore } from "react";
import { readLocal, writeLocal } from "../storage/localStore";

const KEY_END = "sound-enabled";

export interface SoundPreference {
  /** On unless it was switched off. */
  read(): boolean;
  write(on: boolean): void;
}

const soundPreference = (key: string): SoundPreference => ({
  read: () => readLocal(key) !== "false",
  write: (on) => void writeLocal(key, String(on)),
});

/** New messages, and every other sound of the client: off means silence. */
export const notificationSoundPref = soundPreference(`qlo:notifications:${KEY_END}`);
/** Sent messages; counts only while `notificationSoundPref` is on. */
export const sendSoundPref = soundPreference(`qlo:notifications:send-${KEY_END}`);

const listeners = new Set<() => void>();

function subscribe(listener: () => void): () => void {
  const followOtherTab = ({ key }: StorageEvent) => {
    if (key === null || key.includes(KEY_END)) listener();
  };
  listeners.add(listener);
  window.addEventListener("storage", followOtherTab);
  return () => {
    listeners.delete(listener);
    window.removeEventListener("storage", followOtherTab);
  };
}

function usePreference(preference: SoundPreference): [isOn: boolean, setOn: (on: boolean) => void] {
  const isOn = useSyncExternalStore(subscribe, preference.read, () => true);
  const setOn = useCallback(
    (on: boolean) => {
      preference.write(on);
      for (const listener of listeners) listener();
    },
    [preference],
  );
  return [isOn, setOn];
}

export const useSoundPreference = () => usePreference(notificationSoundPref);
export const useSendSoundPreference = () => usePreference(sendSoundPref);
