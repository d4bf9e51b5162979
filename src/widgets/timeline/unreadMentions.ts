import type { ThreadMessage } from "@/entities/messages/records";
import { mentionsAnyUser, mentionsEveryone } from "@/entities/messages/text";
import type { AnyPersonId, MemberId } from "@/shared/lib/wire/ids";
import { isMessage } from "./timelineItems";

type ViewerIds = readonly (AnyPersonId | null | undefined)[];

/** By one of his ids or with everyone. */
export const callsViewer = (text: string, viewerIds: ViewerIds): boolean =>
  mentionsAnyUser(text, viewerIds) || mentionsEveryone(text);

/** Unread messages that call the viewer. */
export function findUnreadMentionIds(
  messages: readonly ThreadMessage[],
  firstUnreadId: string | null | undefined,
  viewerIds: ViewerIds,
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
        callsViewer(text, viewerIds),
    )
    .map(({ id }) => id);
}
