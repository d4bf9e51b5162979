import { asRecord, asText, type WireRecord } from "@/shared/lib/wire/fields";
import {
  exactId,
  kind,
  listOf,
  number,
  type Parsed,
  record,
  text,
  url,
  whole,
} from "@/shared/lib/wire/record";

const lowerCase = kind((value) => asText(value)?.toLowerCase());
const words = kind((value) => asText(value) || null);
/** In any letter case. */
const oneOf = <const Value extends string>(...values: Value[]) =>
  kind((sent) => values.find((value) => value === asText(sent)?.toLowerCase()));

export type CallParticipant = Parsed<typeof parseCallParticipant>;
export const parseCallParticipant = record({
  id: exactId("id"),
  name: text("name").or(""),
  avatarUrl: url("avatar_url").orNull,
  kind: oneOf("user", "guest", "phone", "agent")("kind").orNull,
});
const participant = kind(parseCallParticipant);

const status = oneOf("recording", "uploading", "stored", "failed")("status");
const parseFile = record({
  fileId: words("file_id"),
  /** Only a stored file can be opened. */
  attachmentId: whole((wire) =>
    status.take(wire) === "stored" ? lowerCase("attachment_id").take(wire) : undefined,
  ).orNull,
  kind: oneOf("audio", "video", "transcript", "timeline")("kind"),
  status,
  startedAt: number("started_at").orNull,
  durationMs: number("duration_ms").orNull,
});

const parseCall = record({
  callId: words("call_id"),
  source: oneOf("bridge", "platform")("source").or("platform"),
  isActive: whole((wire) => lowerCase("status").take(wire) === "active"),
  startedAt: number("started_at").orNull,
  endedAt: number("ended_at").orNull,
  durationSec: whole(
    (wire) => number("duration_sec").take(wire) ?? secondsBetween(wire.started_at, wire.ended_at),
  ).orNull,
  startedBy: participant("started_by").orNull,
  endedBy: participant("ended_by").orNull,
  endReason: lowerCase("end_reason").orNull,
  participants: listOf(parseCallParticipant)("participants").or([]),
  files: listOf(parseFile)("files").or([]),
  direction: oneOf("incoming", "outgoing")("direction").orNull,
});

export type CallCard = Parsed<typeof parseCall>;

/** An event tells what has changed, a list the call itself. */
export function parseCallCard(value: unknown): CallCard | null {
  return parseCall(asRecord(asRecord(value)?.new_data) ?? value);
}

/** How the call of a message stands. Lists bring only its words, without the card. */
export function readCallStage({ activity_info, text }: WireRecord): "running" | "missed" | "answered" {
  const card = parseCallCard(activity_info);
  const says = (words: string) => asText(text)?.startsWith(words) ?? false;
  if (card ? card.isActive : says("Звонок идёт")) return "running";
  return (card ? card.endReason === "missed" : says("Пропущенный звонок")) ? "missed" : "answered";
}

/** Two cards with the same signature look the same. */
export function callCardSignature(card: CallCard | null | undefined): string {
  if (!card) return "";
  const files = card.files.map(({ kind, status, attachmentId }) => `${kind}:${status}:${attachmentId ?? ""}`);
  return [card.isActive ? 1 : 0, card.participants.length, card.endReason ?? "", files.join(",")].join("|");
}

function secondsBetween(start: unknown, end: unknown): number | undefined {
  const isSpan = typeof start === "number" && typeof end === "number" && end >= start;
  return isSpan ? Math.round((end - start) / 1000) : undefined;
}
