import type { Json, Message, RelationSide, Thread } from "./records.ts";

/** How a relation names a conversation. */
export function sideOf({ id, outside, placements, type }: Thread): RelationSide {
  if (outside) {
    const { bridgeId, dialogId: externalThreadId } = outside;
    return { type: "bridge_dialog", threadId: id, bridgeId, externalThreadId };
  }
  return type === "STREAM_THREAD"
    ? { type: "stream_thread", threadId: id, streamId: placements[0]?.streamId }
    : { type: "chat", threadId: id };
}

/** Where a copied message was written. */
export const mirrorOf = (from: RelationSide, message: Message): Json => ({
  message_id: message.id,
  place: {
    type: from.type,
    thread_id: from.threadId,
    ...(from.streamId ? { stream_id: from.streamId } : {}),
    ...(from.bridgeId ? { bridge_id: from.bridgeId, external_thread_id: from.externalThreadId ?? null } : {}),
  },
});
