import { isDigitalUserActionMessage } from "@/entities/messages/cardBlocks";
import type { ThreadMessageView } from "@/features/conversation/messageView";
import type { RelationEntry } from "@/features/relations/relationEntry";
import { offers } from "@/shared/config/contours";

/** The answers to cards draw nothing; one that could not be sent must be seen. */
const isSentCardAnswer = ({ status, type, text }: ThreadMessageView) =>
  status !== "failed" && isDigitalUserActionMessage(type, text);

const isHiddenCopy = ({ mirror }: ThreadMessageView, hiddenRelationIds: ReadonlySet<string>) =>
  mirror ? hiddenRelationIds.has(mirror.place.threadId) : false;

/** Stands in the conversation without a row, and must be marked read all the same. */
export const isHiddenServiceMessage = (
  message: ThreadMessageView,
  hiddenRelationIds: ReadonlySet<string>,
): boolean =>
  message.status !== "failed" && (isSentCardAnswer(message) || isHiddenCopy(message, hiddenRelationIds));

/** The messages that get rows; the list itself when all do. */
export function filterHiddenTimelineMessages(
  messages: ThreadMessageView[],
  hiddenRelationIds: ReadonlySet<string>,
  relations: readonly RelationEntry[] = [],
  hasCopies = offers("relationNeighbours"),
): ThreadMessageView[] {
  const hiddenChannels = relations.flatMap(({ id, channel }) =>
    channel && hiddenRelationIds.has(String(id)) ? channel.id : [],
  );
  const comesFromHidden = (message: ThreadMessageView) => {
    if (isHiddenCopy(message, hiddenRelationIds)) return true;
    if (hasCopies) return false;
    const { threadOrigin, author } = message;
    return threadOrigin?.channelId || threadOrigin?.streamId
      ? hiddenRelationIds.has(threadOrigin.originId)
      : hiddenChannels.some((id) => id === author.channelId);
  };
  const isHidden = (message: ThreadMessageView) =>
    isSentCardAnswer(message) || (hiddenRelationIds.size > 0 && comesFromHidden(message));
  return messages.some(isHidden) ? messages.filter((message) => !isHidden(message)) : messages;
}
