// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from "vitest";
import { parseCallCard } from "@/entities/messages/callCard";
import type { CallRecording } from "./callRecording";
import { recordingSessionKey, useCallRecordingPlayerStore } from "./callRecordingPlayerStore";
import { type MediaTrack, useThreadMediaPlayerStore } from "./mediaPlayerStore";

const player = useCallRecordingPlayerStore.getState;
const session = (messageId: string) => {
  const card = parseCallCard({ call_id: "1" });
  if (!card) throw new Error("No card");
  const key = recordingSessionKey("5", messageId);
  return { key, threadId: "5", messageId, teamId: "team", streamId: null, card };
};
const recording: CallRecording = {
  startedAt: 0,
  duration: 60_000,
  people: [{ id: "anna", name: "Анна", avatarUrl: null, kind: null }],
  segments: [],
  windows: [[2000, 60_000]],
  recorded: 58_000,
  hasMedia: true,
  phrases: [],
  items: [],
  speech: [[30_000, 40_000]],
  speechBy: [[[30_000, 40_000]]],
};
const attach = () => {
  const controller = {
    play: vi.fn(),
    pause: vi.fn(),
    seek: vi.fn(),
    setRate: vi.fn(),
    takeHome: vi.fn(),
    picture: document.createElement("video"),
  };
  player().attachController(controller);
  return controller;
};

beforeEach(() => {
  player().close();
  player().attachController(null);
  useThreadMediaPlayerStore.getState().close();
});

test("a press before anything has loaded plays as soon as it can, from where the recording begins", () => {
  player().open(session("9"), { play: true, panel: "transcript" });
  const controller = attach();
  expect(controller.play).not.toHaveBeenCalled();
  player().setRecording(recording);
  expect(controller.play).toHaveBeenCalledOnce();
  expect(player()).toMatchObject({ t: 2000, panelOpen: true, panelFocus: { target: "transcript", seq: 1 } });
  player().setSolo("anna");
  expect(controller.seek).toHaveBeenCalledWith(30);
  player().seek(90_000);
  expect(player().t).toBe(60_000);
});

test("a voice message silences the call, and the call a voice message; the speed stays", () => {
  const track: MediaTrack = {
    key: "5:voice",
    kind: "voice",
    src: "blob:voice",
    threadId: "5",
    messageId: "1",
    attachmentId: "voice",
    authorName: "Анна",
    durationHint: 3,
  };
  player().open(session("9"));
  const controller = attach();
  player().cycleRate();
  useThreadMediaPlayerStore.getState().openTrack(track);
  expect(controller.pause).toHaveBeenCalled();
  expect(player()).toMatchObject({ session: null, rate: 1.5 });

  player().open(session("9"));
  expect(useThreadMediaPlayerStore.getState().track).toBeNull();
  player().open(session("10"), { at: 7000 });
  expect(player()).toMatchObject({ session: { key: "5:10" }, t: 7000, recording: null });
});
