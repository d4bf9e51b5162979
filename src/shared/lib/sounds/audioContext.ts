import { useEffect } from "react";

declare global {
  interface Window {
    /** The name in older engines. */
    webkitAudioContext?: typeof AudioContext;
  }
}

let context: AudioContext | null | undefined;
let isUnlocked = false;

/** The page's one audio context; null where the browser has none. */
export function getNotificationAudioContext(): AudioContext | null {
  if (context === undefined) context = createContext();
  return context;
}

function createContext(): AudioContext | null {
  try {
    const Context = window.AudioContext ?? window.webkitAudioContext;
    return Context ? new Context() : null;
  } catch {
    return null;
  }
}

/** Whether the browser has let the page make a sound. */
export const isNotificationAudioUnlocked = () => isUnlocked;

async function unlockNotificationAudio(): Promise<void> {
  const audio = getNotificationAudioContext();
  if (!audio || isUnlocked) return;
  try {
    await audio.resume();
    isUnlocked = audio.state === "running";
  } catch {
    // The next click tries again.
  }
}

/** Resumes without waiting: what is started meanwhile sounds as soon as the browser allows it. */
export function wakeAudio(audio: AudioContext): void {
  if (audio.state === "suspended") audio.resume().catch(() => {});
}

const GESTURES = ["click", "keydown", "touchstart"] as const;

/** Browsers keep a page silent until the first click, key or touch. */
export function useUnlockNotificationSounds(): void {
  useEffect(() => {
    if (isUnlocked) return;
    const gestures = new AbortController();
    const unlock = async () => {
      await unlockNotificationAudio();
      if (isUnlocked) gestures.abort();
    };
    for (const type of GESTURES) {
      window.addEventListener(type, unlock, { passive: true, signal: gestures.signal });
    }
    void unlock();
    return () => gestures.abort();
  }, []);
}
