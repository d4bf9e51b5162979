import { useEffect, useState } from "react";
import {
  cacheWaveform,
  computeWaveform,
  getCachedWaveform,
  placeholderWaveform,
} from "@/shared/lib/media-notes/waveform";

/** The loudness of a recording. To know it, the whole file has to be decoded: only what is played is. */
export function useWaveform(attachmentId: string, src: string | null, isPlaying: boolean): readonly number[] {
  const [, showDecoded] = useState<readonly number[]>();
  const known = getCachedWaveform(attachmentId);
  const isWanted = isPlaying && !known && src !== null;
  useEffect(() => {
    if (!isWanted || !src || typeof AudioContext === "undefined") return;
    let isLeft = false;
    decode(src).then(
      (bars) => {
        cacheWaveform(attachmentId, bars);
        if (!isLeft) showDecoded(bars);
      },
      () => {
        // The placeholder stays.
      },
    );
    return () => {
      isLeft = true;
    };
  }, [attachmentId, src, isWanted]);
  return known ?? placeholderWaveform(attachmentId);
}

async function decode(src: string): Promise<number[]> {
  const bytes = await (await fetch(src)).arrayBuffer();
  const context = new AudioContext();
  try {
    const audio = await context.decodeAudioData(bytes);
    return computeWaveform(audio.getChannelData(0));
  } finally {
    void context.close();
  }
}
