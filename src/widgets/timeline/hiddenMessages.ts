import { isDigitalUserActionMessage } from "@/entities/messages/cardBlocks";
import type { ThreadMessage } from "@/entities/messages/records";
import type { RelationEntry } from "@/features/relations/relationEntry";
import { offers } from "@/shared/config/contours";

/** The answers to cards draw nothing; one that could not be sent must be seen. */
const isSentCardAnswer = ({ status, type, text }: ThreadMessage) =>
  status !== "failed" && isDigitalUserActionMessage(type, text);

interface SplitMessages {
  /** Those that get rows; the list itself when all do. */
  shown: ThreadMessage[];
  /** Seen with the rest, although they have no rows. */
  hidden: readonly ThreadMessage[];
}

export function splitTimelineMessages(
  messages: ThreadMessage[],
  hiddenRelationIds: ReadonlySet<string>,
  relations: readonly RelationEntry[] = [],
  hasCopies = offers("relationNeighbours"),
): SplitMessages {
  const hiddenChannels = relations.flatMap(({ id, channel }) =>
    channel && hiddenRelationIds.has(String(id)) ? channel.id : [],
  );
  const comesFromHidden = ({ mirror, threadOrigin, channelId }: ThreadMessage) => {
    if (mirror && hiddenRelationIds.has(mirror.place.threadId)) return true;
    if (hasCopies) return false;
    return threadOrigin?.channelId || threadOrigin?.streamId
      ? hiddenRelationIds.has(threadOrigin.originId)
      : hiddenChannels.some((id) => id === channelId);
  };
  const isHidden = (message: ThreadMessage) =>
    isSentCardAnswer(message) || (hiddenRelationIds.size > 0 && comesFromHidden(message));
  const hidden = messages.filter(isHidden);
  return { shown: hidden.length > 0 ? messages.filter((message) => !isHidden(message)) : messages, hidden };
}
