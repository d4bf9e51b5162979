import type { Page } from "playwright-core";

/** What is heard of the others, over more than one beep of their made-up microphones. */
export const loudness = (page: Page) =>
  page.evaluate(async () => {
    const context = new AudioContext();
    const analyser = context.createAnalyser();
    for (const { srcObject } of document.querySelectorAll("audio")) {
      if (srcObject instanceof MediaStream) context.createMediaStreamSource(srcObject).connect(analyser);
    }
    const levels = new Float32Array(analyser.fftSize);
    let loudest = 0;
    for (const end = performance.now() + 1200; performance.now() < end; ) {
      analyser.getFloatTimeDomainData(levels);
      loudest = Math.max(loudest, ...levels);
      await new Promise((resolve) => setTimeout(resolve, 30));
    }
    await context.close();
    return loudest;
  });

/** How many pictures arrive within half a second. */
export const frames = (page: Page, name: string) =>
  page.getByLabel(name, { exact: true }).evaluate(async (video: HTMLVideoElement) => {
    const before = video.getVideoPlaybackQuality().totalVideoFrames;
    await new Promise((resolve) => setTimeout(resolve, 500));
    return video.getVideoPlaybackQuality().totalVideoFrames - before;
  });
