import { isDigitalUserActionMessage } from "@/entities/messages/cardBlocks";
import type { ThreadMessage } from "@/entities/messages/records";
import type { RelationEntry } from "@/features/relations/relationEntry";
import { offers } from "@/shared/config/contours";

/** The answers to cards draw nothing; one that could not be sent must be seen. */
const isSentCardAnswer = ({ status, type, text }: ThreadMessage) =>
  status !== "failed" && isDigitalUserActionMessage(type, text);

const isHiddenCopy = ({ mirror }: ThreadMessage, hiddenRelationIds: ReadonlySet<string>) =>
  mirror ? hiddenRelationIds.has(mirror.place.threadId) : false;

/** Stands in the conversation without a row, and must be marked read all the same. */
export const isHiddenServiceMessage = (
  message: ThreadMessage,
  hiddenRelationIds: ReadonlySet<string>,
): boolean =>
  message.status !== "failed" && (isSentCardAnswer(message) || isHiddenCopy(message, hiddenRelationIds));

/** The messages that get rows; the list itself when all do. */
export function filterHiddenTimelineMessages(
  messages: ThreadMessage[],
  hiddenRelationIds: ReadonlySet<string>,
  relations: readonly RelationEntry[] = [],
  hasCopies = offers("relationNeighbours"),
): ThreadMessage[] {
  const hiddenChannels = relations.flatMap(({ id, channel }) =>
    channel && hiddenRelationIds.has(String(id)) ? channel.id : [],
  );
  const comesFromHidden = (message: ThreadMessage) => {
    if (isHiddenCopy(message, hiddenRelationIds)) return true;
    if (hasCopies) return false;
    const { threadOrigin, channelId } = message;
    return threadOrigin?.channelId || threadOrigin?.streamId
      ? hiddenRelationIds.has(threadOrigin.originId)
      : hiddenChannels.some((id) => id === channelId);
  };
  const isHidden = (message: ThreadMessage) =>
    isSentCardAnswer(message) || (hiddenRelationIds.size > 0 && comesFromHidden(message));
  return messages.some(isHidden) ? messages.filter((message) => !isHidden(message)) : messages;
}
