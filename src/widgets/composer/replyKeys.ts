import { isUnsent } from "@/entities/messages/pendingMatch";
import { isSystemMessage, type ThreadMessage } from "@/entities/messages/records";
import type { MemberId } from "@/shared/lib/wire/ids";

type Message = Pick<
  ThreadMessage,
  "id" | "type" | "status" | "authorId" | "sticker" | "outside" | "forwardedMessageId"
>;

/** Written by somebody, and known to the service. */
const isConfirmedUserMessage = (message: Message) => !isSystemMessage(message) && !isUnsent(message);

/**
 * The one to correct; a sticker has no words, a letter more than words. None while a newer one is on its way: the correction would land in the
 * message before it.
 */
export function findLastOwnMessageId(messages: readonly Message[], viewerId: MemberId | null): string | null {
  const own = messages.findLast(
    (message) =>
      !isSystemMessage(message) &&
      !message.sticker &&
      !message.outside?.html &&
      message.authorId === viewerId,
  );
  const isOnItsWay = own?.status === "pending" || (own?.status === "failed" && own.forwardedMessageId);
  return own && !isOnItsWay ? own.id : null;
}

/**
 * Undefined: the answer stays where it is; null: there is none any more.
 * `hasNewer`: there are messages after these, so that the last of them isn't the newest.
 */
export function nextReplyTarget(
  messages: readonly Message[],
  currentReplyToId: string | null,
  direction: "older" | "newer",
  hasNewer: boolean,
): string | null | undefined {
  const candidates = messages.filter(isConfirmedUserMessage);
  const newest = candidates.at(-1);
  if (!newest) return undefined;
  const isOlder = direction === "older";
  const first = isOlder && !hasNewer ? newest.id : undefined;
  if (!currentReplyToId) return first;
  const index = candidates.findIndex(({ id }) => id === currentReplyToId);
  if (index < 0) return isOlder ? first : null;
  if (isOlder) return candidates[index - 1]?.id;
  return candidates[index + 1]?.id ?? (hasNewer ? undefined : null);
}
