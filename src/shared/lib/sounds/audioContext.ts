import { useEffect } from "react";
import { whenIdle } from "../async/whenIdle";
import { getDesktopBridge } from "../desktop/bridge";

declare global {
  interface Window {
    /** The name in older engines. */
    webkitAudioContext?: typeof AudioContext;
  }
}

let context: AudioContext | null | undefined;
let isUnlocked = false;
let unlocked = (_audio: AudioContext) => {};
export const audioUnlocked = new Promise<AudioContext>((resolve) => {
  unlocked = resolve;
});

/** The page's one audio context; null where the browser has none, or lets no page sound that nobody has touched. */
export function getNotificationAudioContext(): AudioContext | null {
  // To make one takes up to a second.
  if (context === undefined && mayMakeSound()) context = createContext();
  return context ?? null;
}

/** The desktop's windows may sound from the start on, and so may one that a click has opened, as that of a call. */
const mayMakeSound = () =>
  getDesktopBridge() !== null || window.opener !== null || navigator.userActivation?.hasBeenActive !== false;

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
    if (isUnlocked) unlocked(audio);
    if (sounding === 0) rest(audio);
  } catch {
    // The next click tries again.
  }
}

let sounding = 0;
/** A context that runs computes silence, too, and costs battery. */
const rest = (audio: AudioContext) => void audio.suspend().catch(() => {});

/**
 * For a sound, until the function it gives is called. Resumes without waiting: what is started meanwhile sounds as soon
 * as the browser allows it.
 */
export function wakeAudio(audio: AudioContext): () => void {
  sounding += 1;
  audio.resume().catch(() => {});
  let isOver = false;
  return () => {
    if (isOver) return;
    isOver = true;
    sounding -= 1;
    if (sounding === 0) rest(audio);
  };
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
    // What was clicked or typed is drawn first.
    const unlockWhenIdle = () => whenIdle(unlock);
    for (const type of GESTURES) {
      window.addEventListener(type, unlockWhenIdle, { passive: true, signal: gestures.signal });
    }
    unlockWhenIdle();
    return () => gestures.abort();
  }, []);
}
