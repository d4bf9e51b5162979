import { getNotificationAudioContext, isNotificationAudioUnlocked, wakeAudio } from "./audioContext";
import { renderRingtone } from "./renderRingtone";
import { notificationSoundPref } from "./soundPreferences";
import { soundBuffer } from "./synthesizedSound";

const REPEAT_MS = 3600;

/** Something that sounds until it is told to stop. */
export interface SoundLoop {
  stop(): void;
}

export interface RingtoneOptions {
  repeats?: number;
  /** Only the first notes, softly. */
  quiet?: boolean;
}

let ringing: SoundLoop | null = null;

/** Whether a ringtone is playing; one that has begun keeps its options. */
export function startRingtone(options?: RingtoneOptions): boolean {
  ringing ??= playRingtoneLoop(options);
  return ringing !== null;
}

export function stopRingtone(): void {
  ringing?.stop();
  ringing = null;
}

function playRingtoneLoop({ repeats = 5, quiet = false }: RingtoneOptions = {}): SoundLoop | null {
  if (repeats <= 0 || !notificationSoundPref.read() || !isNotificationAudioUnlocked()) return null;
  const audio = getNotificationAudioContext();
  if (!audio) return null;
  const rest = wakeAudio(audio);
  try {
    const buffer = soundBuffer(audio, quiet ? "ringtone-short" : "ringtone-full", (rate) =>
      renderRingtone(rate, { short: quiet }),
    );
    const volume = audio.createGain();
    volume.gain.value = quiet ? 0.25 : 0.55;
    volume.connect(audio.destination);
    const loop = repeatBuffer(audio, buffer, volume, repeats);
    return {
      stop() {
        loop.stop();
        rest();
      },
    };
  } catch {
    rest();
    return null;
  }
}

function repeatBuffer(
  audio: AudioContext,
  buffer: AudioBuffer,
  volume: GainNode,
  repeats: number,
): SoundLoop {
  const play = () => {
    const source = audio.createBufferSource();
    source.buffer = buffer;
    source.connect(volume);
    source.start();
    return source;
  };
  let source = play();
  let played = 1;
  const timer =
    repeats > 1
      ? setInterval(() => {
          source = play();
          if (++played >= repeats) clearInterval(timer);
        }, REPEAT_MS)
      : undefined;
  return {
    stop() {
      clearInterval(timer);
      try {
        source.stop();
      } catch {
        // The ringtone had ended.
      }
      source.disconnect();
      volume.disconnect();
    },
  };
}
