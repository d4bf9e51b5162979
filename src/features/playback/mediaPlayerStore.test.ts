import { beforeEach, expect, test, vi } from "vitest";
import { type MediaTrack, useThreadMediaPlayerStore } from "./mediaPlayerStore";

const player = useThreadMediaPlayerStore.getState;
const track = (attachmentId: string): MediaTrack => ({
  key: `thread:${attachmentId}`,
  kind: "voice",
  src: `blob:${attachmentId}`,
  threadId: "thread",
  messageId: "message",
  attachmentId,
  authorName: "Анна",
  durationHint: 12,
});
const attach = () => {
  const controller = { play: vi.fn(), pause: vi.fn(), seek: vi.fn(), setRate: vi.fn() };
  player().attachController(controller);
  return controller;
};

beforeEach(() => {
  player().close();
  useThreadMediaPlayerStore.setState({ rate: 1 });
});

test("the open recording pauses and goes on; another one stops it and keeps the speed", () => {
  player().openTrack(track("a"));
  const first = attach();
  player().reportPlaying(true);
  player().reportPosition(5);
  player().openTrack(track("a"));
  expect([first.pause.mock.calls.length, player().position]).toEqual([1, 5]);
  player().reportPlaying(false);
  player().openTrack(track("a"));
  expect(first.play).toHaveBeenCalledOnce();

  player().cycleRate();
  player().openTrack(track("b"));
  expect(first.pause).toHaveBeenCalledTimes(2);
  expect(player()).toMatchObject({ controller: null, isPlaying: false, position: 0, rate: 1.5 });
  player().close("thread:a");
  expect(player().track?.attachmentId).toBe("b");
});

test("a place outside of the recording is its nearest end, and a length that nobody knows changes nothing", () => {
  player().openTrack(track("a"));
  const { seek } = attach();
  for (const length of [Number.POSITIVE_INFINITY, Number.NaN, 0]) player().reportDuration(length);
  for (const place of [-5, 7, 100]) player().seek(place);
  expect(seek.mock.calls.flat()).toEqual([0, 7, 12]);
});
