import { type AudioCaptureOptions, createLocalAudioTrack, type LocalAudioTrack } from "livekit-client";
import { preferredDevices } from "../media-devices/preferredDevices";

const KEPT_MS = 30_000;

export function microphoneOptions(): AudioCaptureOptions {
  return {
    autoGainControl: true,
    echoCancellation: true,
    noiseSuppression: true,
    voiceIsolation: true,
    deviceId: preferredDevices.get("audioinput") ?? { ideal: "default" },
  };
}

const open = () => createLocalAudioTrack(microphoneOptions());

export function stopWhenOpen(track: Promise<LocalAudioTrack>): void {
  track.then(
    (opened) => opened.stop(),
    () => {},
  );
}

interface Prewarmed {
  track: Promise<LocalAudioTrack>;
  timer: ReturnType<typeof setTimeout>;
}

/** Opening a microphone takes a while, so it may begin before the call does. */
export class Microphone {
  #prewarmed: Prewarmed | null = null;

  prewarm(): void {
    if (this.#prewarmed) return;
    const track = open();
    track.catch(() => {});
    const timer = setTimeout(() => {
      this.#prewarmed = null;
      stopWhenOpen(track);
    }, KEPT_MS);
    this.#prewarmed = { track, timer };
  }

  /** Whoever enters unheard needs none. */
  release(): void {
    if (!this.#prewarmed) return;
    clearTimeout(this.#prewarmed.timer);
    stopWhenOpen(this.#prewarmed.track);
    this.#prewarmed = null;
  }

  async take(): Promise<LocalAudioTrack> {
    const prewarmed = this.#prewarmed;
    if (!prewarmed) return open();
    this.#prewarmed = null;
    clearTimeout(prewarmed.timer);
    const track = await prewarmed.track.catch(() => null);
    if (track?.mediaStreamTrack.readyState === "live") return track;
    track?.stop();
    return open();
  }
}
