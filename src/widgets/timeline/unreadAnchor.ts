import type { ThreadMessage } from "@/entities/messages/records";
import { mentionsAnyUser, mentionsEveryone } from "@/entities/messages/text";
import type { AnyPersonId, MemberId } from "@/shared/lib/wire/ids";
import { isMessage } from "./timelineItems";

/** The first unread message. */
export interface UnreadAnchor {
  messageId: string;
  /** In the list that was searched. */
  index: number;
  /** How it was found: by the service's word, by who has read what, or by counting back. */
  source: "server" | "reads" | "count";
  /** The real one may lie before the messages that are loaded. */
  atLoadedEdge: boolean;
}

interface UnreadFacts {
  messages: readonly ThreadMessage[];
  viewerId: MemberId | null;
  unreadCount: number;
  /** Missing where nobody knows it; null when nothing has been read. */
  lastReadMessageId?: string | null;
}

export function findUnreadAnchor({
  messages,
  viewerId,
  unreadCount,
  lastReadMessageId,
}: UnreadFacts): UnreadAnchor | null {
  if (!viewerId || messages.length === 0) return null;
  const isOther = ({ authorId }: ThreadMessage) => authorId !== viewerId;
  const isRead = ({ reads }: ThreadMessage) => reads.some(({ userId }) => userId === viewerId);
  const anchorAt = (index: number, source: UnreadAnchor["source"], atLoadedEdge = false) => {
    const message = messages[index];
    return message ? { messageId: message.id, index, source, atLoadedEdge } : null;
  };
  const otherFrom = (start: number) =>
    messages.findIndex((message, index) => index >= start && isOther(message));

  const newestRead = messages.findLastIndex(isRead);
  if (lastReadMessageId !== undefined) {
    const lastRead = messages.findIndex(({ id }) => id === lastReadMessageId);
    if (lastReadMessageId !== null && lastRead < 0 && newestRead < 0) {
      return anchorAt(otherFrom(0), "server", true);
    }
    return anchorAt(
      otherFrom(Math.max(lastRead, newestRead) + 1),
      newestRead > lastRead ? "reads" : "server",
    );
  }

  const newestOther = messages.findLast(isOther);
  if (newestOther && isRead(newestOther)) return null;
  const afterRead = newestRead < 0 ? null : anchorAt(otherFrom(newestRead + 1), "reads");
  if (afterRead || unreadCount <= 0) return afterRead;

  let earliest = -1;
  let left = unreadCount;
  for (let index = messages.length - 1; index >= 0 && left > 0; index--) {
    const message = messages[index];
    if (!message || !isOther(message)) continue;
    earliest = index;
    left--;
  }
  return anchorAt(earliest, "count", left > 0);
}

/** Unread messages that call the viewer, by one of his ids or with everyone. */
export function findUnreadMentionIds(
  messages: readonly ThreadMessage[],
  firstUnreadId: string | null | undefined,
  viewerIds: readonly (AnyPersonId | null | undefined)[],
): string[] {
  const start = firstUnreadId ? messages.findIndex((message) => isMessage(message, firstUnreadId)) : -1;
  if (start < 0) return [];
  const isViewer = (userId: MemberId) => viewerIds.includes(userId);
  return messages
    .slice(start)
    .filter(
      ({ authorId, text, reads }) =>
        !isViewer(authorId) &&
        // The mark stays where the conversation opened, while the reader goes on.
        !reads.some(({ userId }) => isViewer(userId)) &&
        (mentionsAnyUser(text, viewerIds) || mentionsEveryone(text)),
    )
    .map(({ id }) => id);
}
