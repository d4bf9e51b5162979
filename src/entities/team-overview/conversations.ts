import type { ConversationState } from "./conversationState";
import type { OverviewId, TeamOverviewSnapshot } from "./records";
import { findRow, updateRows, withFields } from "./rows";

/**
 * Where a conversation stands: a chat has no stream, a stream itself no thread. A thread is one of its stream's
 * unread ones, or a chat that the viewer is a guest of.
 */
export interface ConversationPlace {
  streamId: OverviewId | null;
  threadId: OverviewId | null;
}

interface Conversation {
  state?: ConversationState;
}

const NO_STATE: ConversationState = {};

export function withConversationState(
  snapshot: TeamOverviewSnapshot,
  { streamId, threadId }: ConversationPlace,
  fields: ConversationState,
): { snapshot: TeamOverviewSnapshot; isFound: boolean } {
  let isFound = false;
  const patch = <Row extends Conversation>(row: Row): Row => {
    isFound = true;
    const known = row.state ?? NO_STATE;
    const state = withFields(known, fields);
    return state === known ? row : { ...row, state };
  };

  const { chats, streams, guest_threads } = snapshot;
  const lists: Partial<TeamOverviewSnapshot> = {};
  if (streamId === null) {
    lists.chats = updateRows(chats, [threadId], patch);
  } else if (threadId === null) {
    lists.streams = updateRows(streams, [streamId], patch);
  } else {
    lists.streams = updateRows(streams, [streamId], (stream) =>
      withFields(stream, { unread_threads: updateRows(stream.unread_threads, [threadId], patch) }),
    );
    if (!isFound) lists.guest_threads = updateRows(guest_threads, [threadId], patch);
  }
  return { snapshot: withFields(snapshot, lists), isFound };
}

export function findConversation(
  { chats, streams, guest_threads }: TeamOverviewSnapshot,
  { streamId, threadId }: ConversationPlace,
): Conversation | undefined {
  if (streamId === null) return findRow(chats, threadId);
  const stream = findRow(streams, streamId);
  if (threadId === null) return stream;
  return findRow(stream?.unread_threads, threadId) ?? findRow(guest_threads, threadId);
}
