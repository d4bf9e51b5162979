import { expect, test } from "vitest";
import { parseCallCard } from "@/entities/messages/callCard";
import { buildCallRecording, type CallRecording, segmentLead } from "./callRecording";
import { mergeCallTimelines, parseCallTimeline, parseCallTranscript } from "./callTimeline";
import {
  defaultCallTimelineView,
  itemIndexAt,
  nextHeard,
  nextSegment,
  playbackJumpTarget,
  segmentAt,
  wordsSaid,
} from "./recordingLookups";
import {
  recordedTimelineScale,
  timelineTickStep,
  timelineTicks,
  timeRangeToPixelSpans,
  timeToX,
  xToTime,
} from "./timelineScale";

const START = 1_700_000_000_000;
const kira = { id: "kira", name: "Кира" };
const ilya = { id: "ilya", name: "Илья" };
const lines = (...entries: object[]) => entries.map((entry) => JSON.stringify(entry)).join("\r\n");

/** A minute of a call: sound from 0 to 20 s and from 40 s on, a picture from 10 to 20 s. */
function record({ mediaDurations = {} }: { mediaDurations?: Record<string, number> } = {}) {
  const file = (id: string, kind: string, from: number, length: number) => ({
    file_id: id,
    kind,
    status: "stored",
    attachment_id: id,
    started_at: START + from,
    duration_ms: length,
  });
  const card = parseCallCard({
    call_id: "1",
    status: "ended",
    started_at: START,
    ended_at: START + 60_000,
    participants: [kira, ilya],
    files: [
      file("a", "audio", 0, 20_000),
      file("v", "video", 10_000, 10_000),
      file("b", "audio", 40_000, 20_000),
    ],
  });
  const timeline = parseCallTimeline(
    lines(
      { type: "speech", at: START + 1000, until: START + 5000, user: kira },
      { type: "speech", at: START + 41_000, end: START + 45_000, user: ilya },
      { type: "Recording", at: START, details: { kind: "VIDEO" }, by: 7 },
      { version: 1 },
      { type: "speech", at: START + 9000, until: START, user: kira },
    ),
  );
  const transcript = parseCallTranscript(
    lines(
      { at: START + 1000, until: START + 4000, text: "раз два три", user: kira },
      { at: START + 41_000, until: START + 44_000, text: "четыре", user: ilya },
    ),
  );
  if (!card || !timeline || !transcript) throw new Error("The call is broken");
  return buildCallRecording({
    card,
    mediaDurations,
    transcripts: [transcript, transcript],
    timeline: mergeCallTimelines([timeline, timeline]),
  });
}

test("a call is put together from its card and files, each thing once", () => {
  const { duration, windows, speechBy, phrases, items } = record();
  expect([duration, windows, speechBy]).toEqual([
    60_000,
    [
      [0, 20_000],
      [40_000, 60_000],
    ],
    [[[1000, 5000]], [[41_000, 45_000]]],
  ]);
  expect(phrases.map(({ person, text }) => [person, text])).toEqual([
    [0, "раз два три"],
    [1, "четыре"],
  ]);
  expect(items.map((item) => (item.kind === "event" ? item.event : item.phrase.text))).toEqual([
    { type: "recording", at: START, kind: "video", state: "started", byId: "7" },
    "раз два три",
    "четыре",
  ]);
});

test("a file with a broken beginning is no timeline; one without a header is", () => {
  expect(parseCallTimeline('oops\n{"type":"ended","at":1}')).toBeNull();
  const at = "2026-01-02T03:04:05+03:00";
  expect(parseCallTimeline(lines({ type: "ended", at }))).toEqual({
    startedAt: null,
    endedAt: null,
    events: [{ type: "ended", at: Date.parse(at) }],
  });
});

test.each([
  ["the picture has the sound too", 12_000, [], "v"],
  ["a picture that ended early leaves the sound", 12_000, ["v"], "a"],
  ["over a gap to the next file", 19_990, [], "b"],
  ["a file that ended early leads on as well", 15_000, ["a", "v"], "b"],
  ["a file that begins in a moment isn't left out", 39_990, [], "b"],
  ["nothing is left", 59_990, [], undefined],
])("%s", (_, time, spent, attachmentId) => {
  expect(nextSegment(record(), time, new Set(spent))?.attachmentId).toBe(attachmentId);
});

test("a file that is a little shorter than its card says began later", () => {
  const long = { start: 0, fileEnd: 60_000 };
  expect([59_970, 55_000, 5000, Infinity].map((length) => segmentLead(long, length))).toEqual([
    0, 5000, 0, 0,
  ]);
  expect(segmentAt(record({ mediaDurations: { b: 15_000 } }), 44_000)).toBeNull();
});

test("words, items and steps follow the time", () => {
  const phrase = { start: 0, end: 3000, text: "раз два три" };
  expect([0, 1000, 2500, 3000].map((time) => wordsSaid(phrase, time))).toEqual([0, 1, 3, -1]);
  const items = [0, 1000, 2000].map((at) => ({ at }));
  expect([1990, 1989, -11].map((time) => itemIndexAt(items, time))).toEqual([2, 1, -1]);
  const call = record();
  const step = (time: number, direction: 1 | -1, solo = -1) =>
    playbackJumpTarget(call, time, direction, solo);
  expect([step(0, 1), step(1000, 1), step(42_000, -1), step(50_000, -1, 0)]).toEqual([
    1000, 41_000, 1000, 1000,
  ]);
  expect([2000, 5000, 45_000].map((time) => nextHeard(call.speech, time))).toEqual([2000, 41_000, null]);
});

test("what wasn't recorded becomes a narrow slot", () => {
  const call = record();
  expect(defaultCallTimelineView(call)).toBe("recorded");
  const scale = recordedTimelineScale(call, "recorded", 412);
  expect([scale.k, scale.breaks.length]).toEqual([0.01, 1]);
  expect([10_000, 30_000, 40_000, 60_000].map((time) => timeToX(scale, time))).toEqual([100, 206, 212, 412]);
  expect([xToTime(scale, 100).t, xToTime(scale, 206)]).toEqual([10_000, { t: 40_000, gap: scale.breaks[0] }]);
  expect(timeRangeToPixelSpans(scale, 10_000, 50_000)).toEqual([
    [100, 200],
    [212, 312],
  ]);
  expect([40, 41, 10_800].map((seconds) => timelineTickStep(seconds * 1000))).toEqual([
    10_000, 15_000, 3_600_000,
  ]);
});

test("under a recording that began late stands the time when it did, not that of the call's beginning", () => {
  const call: Pick<CallRecording, "duration" | "windows"> = {
    duration: 480_000,
    windows: [[240_000, 480_000]],
  };
  const timesIn = (view: "all" | "recorded") =>
    timelineTicks(recordedTimelineScale(call, view, 412), call.duration, 34).map(({ time }) => time / 60_000);
  expect([timesIn("recorded"), timesIn("all")]).toEqual([
    [4, 6],
    [0, 2, 4, 6],
  ]);
});
