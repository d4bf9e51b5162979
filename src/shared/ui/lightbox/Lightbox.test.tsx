import { act } from "react";
import { expect, test, vi } from "vitest";
import { registerActivePlayer } from "@/shared/lib/media-notes/activePlayer";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { Lightbox } from "./Lightbox";

const ignore = () => {};
const show = (src: string) => (
  <Lightbox
    items={[{ id: "1", type: "video", status: "ready", src }]}
    index={0}
    onIndexChange={ignore}
    onClose={ignore}
  />
);

test("a video silences what else plays, and stays paused at its place when its address changes", async () => {
  const page = await showOnTestPage(show("blob:old"));
  const video = document.querySelector("video") as HTMLVideoElement;
  const tell = (readyState: number, currentTime: number, ...events: string[]) =>
    act(async () => {
      Object.defineProperty(video, "readyState", { value: readyState, configurable: true });
      video.currentTime = currentTime;
      for (const event of events) video.dispatchEvent(new Event(event));
    });
  const stopVoice = vi.fn();
  registerActivePlayer("voice", stopVoice);
  await tell(4, 180, "play", "timeupdate", "pause");
  expect(stopVoice).toHaveBeenCalledOnce();

  await page.show(show("blob:new"));
  await tell(0, 0, "timeupdate");
  await tell(1, 0, "loadedmetadata");
  expect([video.currentTime, video.autoplay]).toEqual([180, false]);
});
