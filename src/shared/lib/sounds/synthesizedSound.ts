import { audioUnlocked, getNotificationAudioContext, wakeAudio } from "./audioContext";
import { notificationSoundPref } from "./soundPreferences";
import type { RenderedSound } from "./soundWorker";

const NOTIFICATION_SOUND_RESUME_WINDOW_MS = 300;

export type RenderSound = (sampleRate: number) => Float32Array<ArrayBuffer>;

const buffers = new Map<string, AudioBuffer>();

const bufferName = (audio: AudioContext, key: string) => `${key}:${audio.sampleRate}`;

/** A buffer is computed once for each key and sample rate. */
export function soundBuffer(audio: AudioContext, key: string, render: RenderSound): AudioBuffer {
  return buffers.get(bufferName(audio, key)) ?? keepSound(audio, key, render(audio.sampleRate));
}

function keepSound(audio: AudioContext, key: string, samples: Float32Array<ArrayBuffer>): AudioBuffer {
  const buffer = audio.createBuffer(1, samples.length, audio.sampleRate);
  buffer.copyToChannel(samples, 0);
  buffers.set(bufferName(audio, key), buffer);
  return buffer;
}

/** To compute the first one only when it is to sound would hold the page for a moment. */
void audioUnlocked.then((audio) => {
  if (typeof Worker === "undefined") return;
  const worker = new Worker(new URL("./soundWorker.ts", import.meta.url), { type: "module" });
  worker.onmessage = ({ data: { key, samples } }: MessageEvent<RenderedSound>) =>
    keepSound(audio, key, samples);
  worker.postMessage(audio.sampleRate);
});

/** Plays a short sound once. `timely`: rather not at all than late. */
export async function playSynthesizedSound(
  key: string,
  render: RenderSound,
  gain: number,
  { timely = false }: { timely?: boolean } = {},
): Promise<void> {
  const audio = notificationSoundPref.read() ? getNotificationAudioContext() : null;
  if (!audio) return;
  const rest = wakeAudio(audio);
  try {
    if (timely) {
      const asked = performance.now();
      await audio.resume();
      if (performance.now() - asked > NOTIFICATION_SOUND_RESUME_WINDOW_MS) return rest();
    }
    const source = audio.createBufferSource();
    source.onended = rest;
    source.buffer = soundBuffer(audio, key, render);
    const volume = audio.createGain();
    volume.gain.value = gain;
    source.connect(volume).connect(audio.destination);
    source.start();
  } catch {
    // A sound that can't be played is no reason to disturb anybody.
    rest();
  }
}
