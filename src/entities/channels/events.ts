import { asRecord, toIdString } from "@/shared/lib/wire/fields";
import { normalizeWireId } from "@/shared/lib/wire/wireId";

type ChannelEventKind = "chat" | "message_added" | "message_updated" | "read";

const KINDS = new Map<string, ChannelEventKind>([
  ["thread_created", "chat"],
  ["thread_updated", "chat"],
  ["thread_removed", "chat"],
  ["thread_message_added", "message_added"],
  ["thread_message_updated", "message_updated"],
  ["thread_message_read", "read"],
  ["message_read", "read"],
]);

export const channelEventKind = (event: string): ChannelEventKind | null => KINDS.get(event) ?? null;

/** What happened in a channel. */
export interface ChannelEvent {
  kind: ChannelEventKind;
  /** Null when it isn't said. */
  chatId: string | null;
}

/** Null for what is none, or of another channel. The topic of a channel may tell of others too. */
export function parseChannelEvent(channelId: string, event: string, payload: unknown): ChannelEvent | null {
  const kind = channelEventKind(event);
  const wire = asRecord(payload);
  if (!kind || !wire || (normalizeWireId(wire.channel_id) ?? channelId) !== channelId) return null;
  const last = asRecord(wire.last_message);
  const chatIds = [
    wire.thread_id,
    asRecord(wire.message)?.thread_id,
    last?.thread_id,
    asRecord(wire.thread)?.id,
    last && wire.id,
  ];
  return { kind, chatId: chatIds.map(toIdString).find((id) => id !== null) ?? null };
}
