import { getNotificationAudioContext, wakeAudio } from "./audioContext";
import { notificationSoundPref } from "./soundPreferences";

const NOTIFICATION_SOUND_RESUME_WINDOW_MS = 300;

export type RenderSound = (sampleRate: number) => Float32Array<ArrayBuffer>;

const buffers = new Map<string, AudioBuffer>();

/** A buffer is computed once for each key and sample rate. */
export function soundBuffer(audio: AudioContext, key: string, render: RenderSound): AudioBuffer {
  const name = `${key}:${audio.sampleRate}`;
  const known = buffers.get(name);
  if (known) return known;
  const samples = render(audio.sampleRate);
  const buffer = audio.createBuffer(1, samples.length, audio.sampleRate);
  buffer.copyToChannel(samples, 0);
  buffers.set(name, buffer);
  return buffer;
}

/** Plays a short sound once. `timely`: rather not at all than late. */
export async function playSynthesizedSound(
  key: string,
  render: RenderSound,
  gain: number,
  { timely = false }: { timely?: boolean } = {},
): Promise<void> {
  const audio = notificationSoundPref.read() ? getNotificationAudioContext() : null;
  if (!audio) return;
  try {
    if (timely && audio.state === "suspended") {
      const asked = performance.now();
      await audio.resume();
      if (performance.now() - asked > NOTIFICATION_SOUND_RESUME_WINDOW_MS) return;
    }
    wakeAudio(audio);
    const source = audio.createBufferSource();
    source.buffer = soundBuffer(audio, key, render);
    const volume = audio.createGain();
    volume.gain.value = gain;
    source.connect(volume).connect(audio.destination);
    source.start();
  } catch {
    // A sound that can't be played is no reason to disturb anybody.
  }
}
