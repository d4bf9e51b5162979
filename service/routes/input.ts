import type { BotRole, Json, Stream } from "../data/records.ts";
import { checkTranscription } from "../data/transcriptionModels.ts";
import type { World } from "../data/world.ts";
import { type Call, Refusal } from "../server/route.ts";

/** A whole number from the query, within bounds. */
export function numberIn(query: URLSearchParams, name: string, fallback: number, most: number): number {
  const value = Number(query.get(name) ?? fallback);
  return Number.isInteger(value) && value >= 0 ? Math.min(value, most) : fallback;
}

interface Page<T> {
  items: T[];
  skip: number;
  limit: number;
  /** Null at the end of the list. */
  next: string | null;
}

/** One page of a list that can be read by cursor or by `skip`. */
export function pageOf<T>(query: URLSearchParams, items: readonly T[], usual = 50, most = 200): Page<T> {
  const cursor = query.get("cursor");
  const from = /^from\.(\d+)$/.exec(cursor ?? "")?.[1];
  if (cursor && !from) throw new Refusal(400, "INVALID_CURSOR");
  const skip = from ? Number(from) : numberIn(query, "skip", 0, items.length);
  const limit = Math.max(numberIn(query, "limit", usual, most), 1);
  const end = skip + limit;
  return { items: items.slice(skip, end), skip, limit, next: end < items.length ? `from.${end}` : null };
}

export const textOf = (value: unknown): string | null => (typeof value === "string" ? value : null);

/** A list of objects; undefined when nothing is said of it. */
export function recordsOf(value: unknown): Json[] | undefined {
  if (!Array.isArray(value)) return undefined;
  if (value.some((entry) => typeof entry !== "object" || !entry)) throw new Refusal(400, "INVALID_LIST");
  return value;
}

export const flagOf = (value: unknown) => (typeof value === "boolean" ? value : undefined);

export function nameOf({ body }: Call): string {
  const name = textOf(body.name)?.trim();
  if (!name) throw new Refusal(400, "NAME_REQUIRED");
  return name;
}

/** Ids come as texts or numbers. */
export const idOf = (value: unknown): string | null =>
  typeof value === "string" || typeof value === "number" ? String(value).trim().toLowerCase() : null;

export function idsOf(value: unknown): string[] | null {
  if (!Array.isArray(value)) return null;
  return [...new Set(value.flatMap((entry) => idOf(entry?.id ?? entry?.user_id ?? entry) ?? []))];
}

export function botsOf(value: unknown): BotRole[] | null {
  if (!Array.isArray(value)) return null;
  return value.flatMap((bot) => {
    const id = idOf(bot?.id ?? bot);
    return id ? [{ id, role: bot?.role === "ADMIN" ? ("ADMIN" as const) : ("USER" as const) }] : [];
  });
}

/** Conversations of channels, named by both ids; null when nothing is said of them. */
export function channelThreadsOf({ channels }: World, value: unknown) {
  const named = jsonOf(value);
  if (!Array.isArray(named)) return null;
  return named.flatMap((entry) => {
    // The letter case of an id outside counts.
    const [channelId, threadId] = [idOf(entry?.channel_id) ?? "", String(entry?.thread_id)];
    const channel = channels.get(channelId);
    const thread = channel?.threads.get(threadId);
    return channel && thread ? [{ channel, thread, side: { channelId, threadId } }] : [];
  });
}

/** A part of a form that holds JSON; a JSON body has the value itself. */
export function jsonOf(value: unknown): unknown {
  if (typeof value !== "string") return value;
  try {
    return JSON.parse(value);
  } catch {
    return undefined;
  }
}

/** Of a stream or a bridge: only those that were sent. */
export function callSettingsOf(body: Call["body"]): Partial<Stream["callSettings"]> {
  const callSettings: Partial<Stream["callSettings"]> = {};
  const recording = flagOf(body.is_call_recording);
  const videoRecording = flagOf(body.is_call_video_recording);
  const transcription = flagOf(body.is_call_transcription);
  if (recording !== undefined) callSettings.recording = recording;
  if (videoRecording !== undefined) callSettings.videoRecording = videoRecording;
  if (transcription !== undefined) callSettings.transcription = transcription;
  if (body.call_transcription !== undefined) callSettings.model = checkTranscription(body.call_transcription);
  return callSettings;
}
