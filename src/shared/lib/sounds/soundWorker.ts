import { renderNotificationSound } from "./renderNotificationSound";
import { renderRingtone } from "./renderRingtone";

/** The sounds that may be needed at any moment, by the keys of their buffers. */
const SOUNDS = {
  sent: (rate: number) => renderNotificationSound("sent", rate),
  received: (rate: number) => renderNotificationSound("received", rate),
  "ringtone-full": (rate: number) => renderRingtone(rate),
  "ringtone-short": (rate: number) => renderRingtone(rate, { short: true }),
};

export interface RenderedSound {
  key: string;
  samples: Float32Array<ArrayBuffer>;
}

addEventListener("message", ({ data: sampleRate }: MessageEvent<number>) => {
  for (const [key, render] of Object.entries(SOUNDS)) {
    const sound: RenderedSound = { key, samples: render(sampleRate) };
    postMessage(sound, { transfer: [sound.samples.buffer] });
  }
  close();
});
