import type { ConversationState } from "./conversationState";
import type { TeamOverviewSnapshot } from "./records";
import { findRow, updateRows, withFields } from "./rows";

/**
 * Where a conversation stands: a chat has no stream, a stream itself no thread. A thread is one of its stream's
 * unread ones, or a chat that the viewer is a guest of.
 */
export interface ConversationPlace {
  streamId: string | null;
  threadId: string | null;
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

  const { chats, streams, guestThreads } = snapshot;
  const lists: Partial<TeamOverviewSnapshot> = {};
  if (streamId === null) {
    lists.chats = updateRows(chats, [threadId], patch);
  } else if (threadId === null) {
    lists.streams = updateRows(streams, [streamId], patch);
  } else {
    lists.streams = updateRows(streams, [streamId], (stream) =>
      withFields(stream, { unreadThreads: updateRows(stream.unreadThreads, [threadId], patch) }),
    );
    if (!isFound) lists.guestThreads = updateRows(guestThreads, [threadId], patch);
  }
  return { snapshot: withFields(snapshot, lists), isFound };
}

export function findConversation(
  { chats, streams, guestThreads }: TeamOverviewSnapshot,
  { streamId, threadId }: ConversationPlace,
): Conversation | undefined {
  if (streamId === null) return findRow(chats, threadId);
  const stream = findRow(streams, streamId);
  if (threadId === null) return stream;
  return findRow(stream?.unreadThreads, threadId) ?? findRow(guestThreads, threadId);
}
