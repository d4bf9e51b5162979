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

interface Video extends HTMLVideoElement {
  /** Firefox counts the pictures of a call only here. */
  mozPaintedFrames?: number;
}

/** How many pictures have arrived. */
export const countFrames = (page: Page, name: string) =>
  page
    .getByLabel(name, { exact: true })
    .evaluate((video: Video) => video.mozPaintedFrames ?? video.getVideoPlaybackQuality().totalVideoFrames);

/** How many arrive within half a second. */
export async function frames(page: Page, name: string): Promise<number> {
  const before = await countFrames(page, name);
  await page.waitForTimeout(500);
  return (await countFrames(page, name)) - before;
}
