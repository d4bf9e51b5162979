import { asNumber, asRecord, asText, parseList } from "@/shared/lib/wire/fields";

const PARTICIPANT_KINDS = ["user", "guest", "phone", "agent"] as const;
const FILE_KINDS = ["audio", "video", "transcript", "timeline"] as const;
const FILE_STATUSES = ["recording", "uploading", "stored", "failed"] as const;

interface CallCardParticipant {
  id: string;
  name: string;
  avatarUrl: string | null;
  kind: (typeof PARTICIPANT_KINDS)[number] | null;
}

interface CallCardFile {
  fileId: string;
  /** Only a stored file can be opened. */
  attachmentId: string | null;
  kind: (typeof FILE_KINDS)[number];
  status: (typeof FILE_STATUSES)[number];
  startedAt: number | null;
  durationMs: number | null;
}

export interface CallCard {
  callId: string;
  source: "bridge" | "platform";
  isActive: boolean;
  startedAt: number | null;
  endedAt: number | null;
  durationSec: number | null;
  startedBy: CallCardParticipant | null;
  endedBy: CallCardParticipant | null;
  endReason: string | null;
  participants: CallCardParticipant[];
  files: CallCardFile[];
  direction: "incoming" | "outgoing" | null;
}

export function parseCallCard(value: unknown): CallCard | null {
  const activity = asRecord(value);
  const wire = asRecord(activity?.new_data) ?? activity;
  const callId = asText(wire?.call_id);
  if (!wire || !callId) return null;
  const startedAt = asNumber(wire.started_at);
  const endedAt = asNumber(wire.ended_at);
  return {
    callId,
    source: lowerCase(wire.source) === "bridge" ? "bridge" : "platform",
    isActive: lowerCase(wire.status) === "active",
    startedAt,
    endedAt,
    durationSec: asNumber(wire.duration_sec) ?? secondsBetween(startedAt, endedAt),
    startedBy: parseCallParticipant(wire.started_by),
    endedBy: parseCallParticipant(wire.ended_by),
    endReason: lowerCase(wire.end_reason),
    participants: parseList(wire.participants, parseCallParticipant),
    files: parseList(wire.files, parseCallCardFile),
    direction: oneOf(["incoming", "outgoing"], wire.direction),
  };
}

function parseCallParticipant(value: unknown): CallCardParticipant | null {
  const wire = asRecord(value);
  const id = asText(wire?.id) || asNumber(wire?.id)?.toString();
  if (!wire || !id) return null;
  return {
    id,
    name: asText(wire.name) ?? "",
    avatarUrl: asText(wire.avatar_url) || null,
    kind: oneOf(PARTICIPANT_KINDS, wire.kind),
  };
}

function parseCallCardFile(value: unknown): CallCardFile | null {
  const wire = asRecord(value);
  const kind = oneOf(FILE_KINDS, wire?.kind);
  const status = oneOf(FILE_STATUSES, wire?.status);
  const fileId = asText(wire?.file_id);
  if (!wire || !kind || !status || !fileId) return null;
  return {
    fileId,
    attachmentId: (status === "stored" && lowerCase(wire.attachment_id)) || null,
    kind,
    status,
    startedAt: asNumber(wire.started_at),
    durationMs: asNumber(wire.duration_ms),
  };
}

/** Two cards with the same signature look the same. */
export function callCardSignature(card: CallCard | null | undefined): string {
  if (!card) return "";
  const files = card.files.map(({ kind, status, attachmentId }) => `${kind}:${status}:${attachmentId ?? ""}`);
  return [card.isActive ? 1 : 0, card.participants.length, card.endReason ?? "", files.join(",")].join("|");
}

function lowerCase(value: unknown): string | null {
  return asText(value)?.toLowerCase() ?? null;
}

function oneOf<T extends string>(known: readonly T[], value: unknown): T | null {
  const text = lowerCase(value);
  return known.find((name) => name === text) ?? null;
}

function secondsBetween(start: number | null, end: number | null): number | null {
  return start !== null && end !== null && end >= start ? Math.round((end - start) / 1000) : null;
}
