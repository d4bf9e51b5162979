/*
 * Sounds a 425 Hz tone for one second out of every five, from start to stop, on the page's shared
 * audio context. One oscillator runs all the while and a gain node cuts its sound into beeps. The
 * loop keeps the context awake until it is stopped.
 */
import { getNotificationAudioContext, isNotificationAudioUnlocked, wakeAudio } from "./audioContext";
import type { SoundLoop } from "./ringtone";
import { notificationSoundPref } from "./soundPreferences";

const DIAL_TONE_HZ = 425;
const PEAK = 0.18;
/** Without a ramp the tone would begin and end with a click. */
const RAMP_S = 0.02;

let dialing: SoundLoop | null = null;

export function startDialTone(): void {
  // A second start leaves a running loop alone. One that gave null, as with sounds switched off,
  // is tried again.
  dialing ??= startToneLoop([DIAL_TONE_HZ], 1, 4);
}

export function stopDialTone(): void {
  dialing?.stop();
  dialing = null;
}

/** One tone after the other, each followed by a gap. */
function startToneLoop(
  frequencies: readonly number[],
  toneSeconds: number,
  gapSeconds: number,
): SoundLoop | null {
  if (!notificationSoundPref.read() || !isNotificationAudioUnlocked()) return null;
  const audio = getNotificationAudioContext();
  if (!audio) return null;
  const rest = wakeAudio(audio);
  try {
    const volume = audio.createGain();
    volume.gain.value = 0;
    volume.connect(audio.destination);
    const oscillator = audio.createOscillator();
    oscillator.frequency.value = frequencies[0] ?? DIAL_TONE_HZ;
    oscillator.connect(volume);
    oscillator.start();

    let cycle = 0;
    const sound = () => {
      const now = audio.currentTime;
      const frequency = frequencies[cycle++ % frequencies.length] ?? DIAL_TONE_HZ;
      oscillator.frequency.setValueAtTime(frequency, now);
      volume.gain.setValueAtTime(0, now);
      volume.gain.linearRampToValueAtTime(PEAK, now + RAMP_S);
      // Holds the peak until 0.98 s. Without this point the fade would stretch from the end of the
      // attack over the whole tone.
      volume.gain.setValueAtTime(PEAK, now + toneSeconds - RAMP_S);
      volume.gain.linearRampToValueAtTime(0, now + toneSeconds);
    };
    sound();
    const timer = setInterval(sound, (toneSeconds + gapSeconds) * 1000);
    return {
      stop() {
        clearInterval(timer);
        try {
          oscillator.stop();
        } catch {
          // The tone had ended.
        }
        oscillator.disconnect();
        volume.disconnect();
        rest();
      },
    };
  } catch {
    // Otherwise the failed attempt would keep the context from resting.
    rest();
    return null;
  }
}
