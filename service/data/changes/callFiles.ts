import type { Call, CallFile, CallMoment } from "../calls.ts";
import { newId } from "../ids.ts";
import { loopedClip } from "../loopedClip.ts";
import type { Attachment, FileContent, Json } from "../records.ts";
import { textFile } from "../samples.ts";
import { playTune } from "../sound.ts";
import { callCardView, partyView } from "../views/calls.ts";
import type { World } from "../world.ts";
import { tellChanged } from "./changeMessage.ts";
import { postMessage } from "./sendMessage.ts";

const STORED_AFTER_MS = 2000;

export const jsonLines = (entries: Json[]): FileContent =>
  textFile(`${entries.map((entry) => JSON.stringify(entry)).join("\n")}\n`, "application/jsonl");

/** The conversation shows that a call goes on. */
export function writeCall(world: World, call: Call): void {
  const { thread } = call;
  const isMember = world.people.has(call.initiatorId) && !thread.outside;
  const author = isMember ? { kind: "user" as const, id: call.initiatorId } : null;
  const card = () => ({ old_data: null, new_data: callCardView(call) });
  const message = postMessage(world, author, thread, {
    type: "call",
    text: "Звонок идёт",
    extras: { activity_info: card() },
  });
  showCall(call, message);
}

/** From now on the message always tells how the call stands. */
export function showCall(call: Call, message: NonNullable<Call["message"]>): void {
  call.message = message;
  message.extras = {
    get activity_info() {
      return { old_data: null, new_data: callCardView(call) };
    },
  };
}

function tellMessage(world: World, { message, thread }: Call): void {
  if (message && thread.log.get(message.id) === message) tellChanged(world, thread, message);
}

export function openFile(
  call: Call,
  kind: CallFile["kind"],
  startedAt: number,
  startedBy: string | null = null,
): CallFile {
  const file: CallFile = {
    id: newId(),
    kind,
    status: "recording",
    startedAt,
    endedAt: null,
    startedBy,
    attachment: null,
  };
  call.files.push(file);
  return file;
}

export function closeFile(world: World, call: Call, file: CallFile): void {
  file.status = "uploading";
  file.endedAt = world.clock.now();
  world.later(STORED_AFTER_MS, () => {
    file.status = "stored";
    file.attachment = attachmentOf(call, file);
    if (call.message) call.message.callFiles = [...(call.message.callFiles ?? []), file.attachment];
    tellMessage(world, call);
  });
}

function attachmentOf(call: Call, { endedAt, kind, startedAt }: CallFile): Attachment {
  const ms = (endedAt ?? startedAt) - startedAt;
  const make: Record<CallFile["kind"], () => [name: string, extension: string, content: FileContent]> = {
    audio: () => ["запись", "wav", playTune(Math.max(1, Math.round(ms / 1000)))],
    video: () => ["запись", "mp4", loopedClip(ms)],
    transcript: () => ["расшифровка", "jsonl", jsonLines(transcriptOf(call))],
    timeline: () => ["ход звонка", "jsonl", jsonLines(timelineOf(call))],
  };
  const [name, extension, content] = make[kind]();
  return { id: newId(), type: "FILE", name, extension, content };
}

/** What was said while it was written down. */
const transcriptOf = ({ moments, written }: Call): Json[] =>
  moments
    .filter(
      ({ at, text }) => text && written.some(({ from, until }) => at >= from && at < (until ?? Infinity)),
    )
    .map(({ at, person, text, until }) => ({
      type: "phrase",
      at,
      until,
      text,
      user: person && partyView(person),
    }));

const timelineOf = ({ ended, moments, startedAt }: Call): Json[] => [
  { type: "header", version: 1, started_at: startedAt, ended_at: ended?.at ?? null },
  ...moments.map(({ person, text: _, ...moment }: CallMoment) => ({
    ...moment,
    ...(person ? { user: partyView(person) } : {}),
  })),
];

/** The last word about a call in its conversation, with all that was kept of it. */
export function closeCallMessage(world: World, call: Call): void {
  const { ended, everybody, files, hasRung, message, startedAt, written } = call;
  if (!ended) return;
  for (const file of files) if (file.status === "recording") closeFile(world, call, file);
  if (files.length + written.length > 0) {
    const made: CallFile["kind"][] = written.length > 0 ? ["transcript", "timeline"] : ["timeline"];
    for (const kind of made) closeFile(world, call, openFile(call, kind, startedAt));
  }
  if (!message) return;
  const isMissed = hasRung && everybody.size === 1;
  if (isMissed) ended.reason = "missed";
  message.text = isMissed ? "Пропущенный звонок" : `Звонок завершён (${lengthOf(ended.at - startedAt)})`;
  tellMessage(world, call);
}

function lengthOf(ms: number): string {
  const seconds = Math.round(ms / 1000);
  const two = (value: number) => String(value % 60).padStart(2, "0");
  return `${Math.floor(seconds / 3600)}:${two(Math.floor(seconds / 60))}:${two(seconds)}`;
}
