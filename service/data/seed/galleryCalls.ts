/*
 * Builds four call messages and returns them as partial messages, leaving the rest of each to the
 * caller. A call card is made from common defaults that each case overrides, then wrapped as the
 * new data of an activity. The last call also carries four files, whose transcript and timeline
 * are both worked out from the phrases in SAID and one common start, so that words and events line
 * up.
 */
import { jsonLines } from "../changes/callFiles.ts";
import { loopedClip } from "../loopedClip.ts";
import type { Attachment, Json, Message } from "../records.ts";
import { playTune } from "../sound.ts";
import { personView } from "../views/people.ts";
import { HOUR, MINUTE, type Seeding } from "./seeding.ts";

const SAID: [who: string, text: string][] = [
  ["kira", "Привет! Слышно меня?"],
  ["ilya", "Да, отлично. Начнём с корзины?"],
  ["kira", "Давай. Я подвинула кнопку повыше."],
  ["ilya", "Вижу. Так гораздо лучше."],
  ["kira", "Тогда выпускаем вечером."],
];

/** Messages of calls: one that goes on, one that has ended, one that nobody took, one with all its files. */
export function galleryCalls(seeding: Seeding): Partial<Message>[] {
  const { now } = seeding;
  const person = (key: string) => speaker(seeding, key);
  // Lengths are in milliseconds while the card holds seconds: 12.5 minutes comes out as a
  // duration_sec of 750. What is in rest is spread last, so a case can replace any default, even
  // with null as the active call does.
  const call = (name: string, length: number, rest: Json = {}): Json => ({
    call_id: seeding.id(`gallery call ${name}`),
    source: "platform",
    status: "ended",
    started_at: now - 3 * HOUR,
    ended_at: now - 3 * HOUR + length,
    duration_sec: length / 1000,
    started_by: person("kira"),
    ended_by: person("ilya"),
    end_reason: "left",
    participants: [person("kira"), person("ilya")],
    files: [],
    ...rest,
  });
  const message = (text: string, card: Json, callFiles?: Attachment[]): Partial<Message> => ({
    type: "call",
    text,
    extras: { activity_info: { old_data: null, new_data: card } },
    ...(callFiles ? { callFiles } : {}),
  });

  const startedAt = now - 2 * HOUR;
  const length = 25_000;
  // Both recordings have the same name, so the extension has to be part of the key for the id.
  const file = (name: string, extension: string, content: Attachment["content"]): Attachment => ({
    id: seeding.id(`call file ${name}.${extension}`),
    type: "FILE",
    name,
    extension,
    content,
  });
  const files = {
    audio: file("запись", "wav", playTune(25)),
    video: file("запись", "mp4", loopedClip(length)),
    transcript: file("расшифровка", "jsonl", jsonLines(transcript(seeding, startedAt))),
    timeline: file("ход звонка", "jsonl", jsonLines(timeline(seeding, startedAt, length))),
  };
  // The card only refers to the files: attachment_id repeats the id of the attachment that goes
  // along in callFiles.
  const stored = Object.entries(files).map(([kind, { id }]) => ({
    file_id: `file-${kind}`,
    kind,
    status: "stored",
    attachment_id: id,
    started_at: startedAt,
    duration_ms: length,
  }));
  return [
    message(
      "Звонок идёт",
      call("active", 0, {
        status: "active",
        ended_at: null,
        duration_sec: null,
        ended_by: null,
        end_reason: null,
      }),
    ),
    message("Звонок завершён (0:12:30)", call("ended", 12.5 * MINUTE)),
    message(
      "Пропущенный звонок",
      call("missed", 0, { end_reason: "missed", direction: "incoming", participants: [person("kira")] }),
    ),
    message(
      "Звонок завершён (0:00:25)",
      call("stored", length, { started_at: startedAt, ended_at: startedAt + length, files: stored }),
      Object.values(files),
    ),
  ];
}

const speaker = (seeding: Seeding, key: string) => ({
  ...personView(seeding.world, seeding.person(key)),
  kind: "user",
});

/**
 * Phrases start every 4.5 seconds and last 3.5: the one at index 2 runs from 10,000 to 13,500 ms
 * after the start. The speech events in timeline use the same sums, so both have to change
 * together.
 */
const transcript = (seeding: Seeding, start: number): Json[] =>
  SAID.map(([who, text], index) => ({
    type: "phrase",
    at: start + 1000 + index * 4500,
    until: start + 4500 + index * 4500,
    text,
    user: speaker(seeding, who),
  }));

/**
 * Events are listed by time and have to fit into length. With 25,000 ms the last phrase ends at
 * 22,500, before ilya leaves at 24,000; a sixth phrase would run to 27,000, past the end of the
 * call.
 */
function timeline(seeding: Seeding, start: number, length: number): Json[] {
  const event = (type: string, after: number, who: string, rest: Json = {}) => ({
    type,
    at: start + after,
    user: speaker(seeding, who),
    ...rest,
  });
  return [
    { type: "header", version: 1, started_at: start, ended_at: start + length },
    event("joined", 0, "kira"),
    event("recording", 200, "kira", {
      details: { kind: "audio", state: "started" },
      by: seeding.person("kira"),
    }),
    event("transcription", 300, "kira", { details: { state: "started" }, by: seeding.person("kira") }),
    event("joined", 900, "ilya"),
    ...SAID.map(([who], index) =>
      event("speech", 1000 + index * 4500, who, { until: start + 4500 + index * 4500 }),
    ),
    event("microphone", 19_000, "ilya", { details: { muted: true } }),
    event("left", 24_000, "ilya"),
    event("ended", length, "kira"),
  ];
}
