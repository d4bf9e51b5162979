import { expect, test, vi } from "vitest";
import { registerActivePlayer, releaseActivePlayer } from "./activePlayer";
import { extensionForMime, pickVideoRecordingMime } from "./formats";
import { durationFromFileName, isVoiceFileName, recordingFileName } from "./names";
import { computeWaveform, placeholderWaveform } from "./waveform";

test("a recording carries its kind and length in its name", () => {
  const name = recordingFileName({ kind: "voice", timestamp: 1700, seconds: 12.2, extension: "webm" });
  expect([name, isVoiceFileName(name), durationFromFileName(name)]).toEqual(["voice-1700-13.webm", true, 13]);
  expect(["photo.png", "7.ogg", "a-", ".5", null].map(durationFromFileName)).toEqual([
    null,
    7,
    null,
    0.5,
    null,
  ]);
});

test.each([
  ["audio/webm;codecs=opus", "webm"],
  ["audio/mpeg", "mp3"],
  ["video/quicktime", "mov"],
  ["audio/x-wav", "wav"],
  ["", "bin"],
])("%j is saved as .%s", (mime, extension) => {
  expect(extensionForMime(mime)).toBe(extension);
});

test("the first format that the browser records is taken", () => {
  expect(pickVideoRecordingMime()).toBeNull();
  vi.stubGlobal("MediaRecorder", { isTypeSupported: (type: string) => type.includes("webm") });
  expect(pickVideoRecordingMime()).toBe("video/webm;codecs=vp8,opus");
});

test("a recording is drawn by its loudness, silence not at all", () => {
  const samples = Array.from({ length: 420 }, (_, index) => (index < 210 ? 0 : index % 2 ? 0.5 : -0.5));
  expect(new Set(computeWaveform(samples))).toEqual(new Set([0.08, 1]));
  expect([computeWaveform(samples.slice(0, 41)), computeWaveform(samples.slice(0, 200))]).toEqual([[], []]);
  const bars = placeholderWaveform("a");
  expect(bars).toEqual(placeholderWaveform("a"));
  expect([bars.length, Math.min(...bars) >= 0.25, Math.max(...bars) <= 0.95]).toEqual([42, true, true]);
});

test("what begins to play stops what played before", () => {
  const stops = [vi.fn(), vi.fn()] as const;
  registerActivePlayer("a", stops[0]);
  registerActivePlayer("b", stops[1]);
  releaseActivePlayer("a");
  registerActivePlayer("b", stops[1]);
  registerActivePlayer("c", () => {});
  expect(stops.map(({ mock }) => mock.calls.length)).toEqual([1, 1]);
  releaseActivePlayer("c");
});
