import { replaceEqualDeep } from "@tanstack/react-query";
import { wireIdsEqual } from "@/shared/lib/wire/wireId";
import { mergeThreadMessages } from "./merge";
import type { ReactionOp } from "./pagePatches";
import type { MessageReaction, ThreadMessage } from "./records";

/** The time limit of a request: what an answer says is never older. */
const OLDEST_ANSWER_MS = 30_000;

/** When an event or a click made the list. */
const changedAt = new WeakMap<MessageReaction[], number>();

export function applyReactionOp(
  message: ThreadMessage,
  { emoji, userId, userName = "", op, reactionDate = Date.now() }: ReactionOp,
): ThreadMessage {
  const others = message.reactions.filter(
    ({ reaction, userId: author }) => reaction !== emoji || !wireIdsEqual(author, userId),
  );
  const isThere = others.length < message.reactions.length;
  if (isThere === (op === "add")) return message;
  const reactions = op === "add" ? [...others, { reaction: emoji, userId, userName, reactionDate }] : others;
  changedAt.set(reactions, Date.now());
  return { ...message, reactions };
}

/**
 * For messages of a fetched list, which knows all reactions. An event may be old and can't say that one is gone;
 * without this, a reaction removed while the client was away would stay for good.
 */
export function mergeFetchedMessage(base: ThreadMessage | undefined, fetched: ThreadMessage): ThreadMessage {
  const merged = mergeThreadMessages(base, fetched);
  if (!base || fetched.isPartial) return merged;
  const isSettled = Date.now() - (changedAt.get(base.reactions) ?? 0) > OLDEST_ANSWER_MS;
  const reactions = isSettled ? replaceEqualDeep(base.reactions, fetched.reactions) : base.reactions;
  if (reactions === merged.reactions) return merged;
  return replaceEqualDeep(base, { ...merged, reactions });
}
