import type { ThreadMessagePages } from "@/entities/messages/pages";
import { findRow } from "@/entities/messages/pages";
import type { ThreadMessage } from "@/entities/messages/records";
import { mentionsAnyUser, mentionsEveryone } from "@/entities/messages/text";
import { isWireId, wireIdsEqual } from "@/shared/lib/wire/wireId";

interface Hearing {
  viewerId: string | null;
  isMuted: boolean;
  /** "MENTIONS": only what concerns the viewer is heard. */
  notificationType: string | null;
  cached: ThreadMessagePages | undefined;
}

/** Whether a message that arrived in the open thread makes a sound. */
export function shouldPlayReceivedSound(
  { authorId, text, replyToId }: ThreadMessage,
  { viewerId, isMuted, notificationType, cached }: Hearing,
): boolean {
  if (!viewerId || !isWireId(authorId) || wireIdsEqual(authorId, viewerId) || isMuted) return false;
  if (notificationType !== "MENTIONS" || mentionsAnyUser(text, [viewerId]) || mentionsEveryone(text)) {
    return true;
  }
  const repliedTo = replyToId && cached && findRow(cached, replyToId);
  return Boolean(repliedTo && wireIdsEqual(repliedTo.authorId, viewerId));
}
