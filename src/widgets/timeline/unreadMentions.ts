import type { ThreadMessage } from "@/entities/messages/records";
import { mentionsAnyUser, mentionsEveryone } from "@/entities/messages/text";
import type { AnyPersonId, MemberId } from "@/shared/lib/wire/ids";
import { isMessage } from "./timelineItems";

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
