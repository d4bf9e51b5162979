import type { ThreadResource } from "@/shared/lib/addresses/threadPaths";
import { asNumber, asRecord, asText, parseList, type WireRecord } from "@/shared/lib/wire/fields";

/** The conversation that a file is sent to. */
export interface UploadTarget {
  teamId: string;
  threadId: string;
  resource?: ThreadResource;
  streamId?: string | null;
}

const STATES = ["UPLOADING", "COMPLETED", "ATTACHED", "ABORTED", "EXPIRED"] as const;
type UploadState = (typeof STATES)[number];
export type UploadKind = "MEDIA" | "FILE";

/** What the service knows of a file that comes in parts. */
export interface UploadSession {
  id: string;
  threadId: string | null;
  state: UploadState;
  type: UploadKind;
  size: number;
  partSize: number;
  partsCount: number;
  /** Numbered from 1. */
  uploadedParts: { partNumber: number; size: number }[];
  attachmentId: string | null;
  expiresAt: number | null;
}

/** Where the bytes of one part go. */
export interface UploadPartUrl {
  partNumber: number;
  url: string;
  expiresAt: number;
}

const PART_URL_LIFE_MS = 3_600_000;

export function parseUploadSession(answer: unknown): UploadSession | null {
  const wire = unwrap(answer);
  const id = asText(wire?.id);
  const state = STATES.find((known) => known === wire?.state);
  if (!wire || !id || !state) return null;
  return {
    id,
    threadId: asText(wire.thread_id) ?? asNumber(wire.thread_id)?.toString() ?? null,
    state,
    type: wire.type === "MEDIA" ? "MEDIA" : "FILE",
    size: asSize(wire.size),
    partSize: asSize(wire.part_size),
    partsCount: asSize(wire.parts_count),
    uploadedParts: parseList(wire.uploaded_parts, (part) => {
      const { part_number, size } = asRecord(part) ?? {};
      const partNumber = asNumber(part_number) ?? 0;
      return partNumber >= 1 ? { partNumber, size: asSize(size) } : null;
    }),
    attachmentId: asText(wire.attachment_id),
    expiresAt: asNumber(wire.expires_date),
  };
}

export function parseUploadPartUrls(answer: unknown, now = Date.now()): UploadPartUrl[] | null {
  const parts = unwrap(answer)?.parts;
  if (!Array.isArray(parts)) return null;
  return parseList(parts, (part) => {
    const wire = asRecord(part);
    const partNumber = asNumber(wire?.part_number) ?? -1;
    const url = asText(wire?.url) ?? "";
    if (partNumber < 0 || !/^https:\/\//i.test(url)) return null;
    return { partNumber, url, expiresAt: asNumber(wire?.expires_date) ?? now + PART_URL_LIFE_MS };
  });
}

function unwrap(answer: unknown): WireRecord | null {
  const record = asRecord(answer);
  return asRecord(record?.data) ?? record;
}

const asSize = (value: unknown) => Math.max(0, asNumber(value) ?? 0);
