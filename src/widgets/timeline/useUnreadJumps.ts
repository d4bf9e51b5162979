import { useEffect, useMemo } from "react";
import type { ThreadMessageView } from "@/features/conversation/messageView";
import type { ThreadMeta } from "@/features/conversation/threadContexts";
import { useDelayedFlag } from "@/shared/lib/react/useDelayedFlag";
import { useKeyedState } from "@/shared/lib/react/useKeyedState";
import { findUnreadMentionIds } from "./unreadAnchor";
import { useThreadUnreadCount } from "./useThreadUnreadCount";

/** What comes into view counts as seen within this time: no button appears for it just to go again. */
const SEEN_MS = 1000;

interface UnreadJumpsInputs {
  meta: Pick<ThreadMeta, "thread" | "unreadWindow" | "markMessagesRead">;
  messages: readonly ThreadMessageView[];
  firstUnreadId: string | undefined;
  viewerIds: readonly (string | null | undefined)[];
  /** The newest messages are in view, and with them all that call the viewer. */
  isAtNewest: boolean;
  jumpToMessage: (messageId: string) => void;
}

/** The ways to unread mentions of the viewer and to new reactions to his messages, one after the other. */
export function useUnreadJumps({
  meta: { thread, unreadWindow, markMessagesRead },
  messages,
  firstUnreadId,
  viewerIds,
  isAtNewest,
  jumpToMessage,
}: UnreadJumpsInputs) {
  const teamId = thread.teamId || null;
  const threadId = String(thread.id);
  const findOnlyIds = unreadWindow?.findOnlyIds;

  const countedMentions = useThreadUnreadCount(teamId, threadId, "mentions");
  const mentions = useVisited(countedMentions);
  const [viewerId, memberId] = viewerIds;
  const listed = useMemo(
    () => findUnreadMentionIds(messages, firstUnreadId, [viewerId, memberId]),
    [messages, firstUnreadId, viewerId, memberId],
  );
  const { visitAll } = mentions;
  useEffect(() => {
    if (isAtNewest && listed.length > 0) visitAll(listed);
  }, [isAtNewest, listed, visitAll]);

  const countedReactions = useThreadUnreadCount(teamId, threadId, "reactions") ?? 0;
  const reactions = useVisited(countedReactions);

  const isNew = (visited: ReadonlySet<string>) => (id: string) => !visited.has(id);
  // The service names the newest first; who goes there has read all before it.
  const findNext = async (only: "unread_mentions" | "unread_reactions", visited: ReadonlySet<string>) =>
    (await findOnlyIds?.(only).catch(() => []))?.findLast(isNew(visited));

  const jumpToMention = async () => {
    const next =
      listed.find(isNew(mentions.visited)) ??
      (countedMentions ? await findNext("unread_mentions", mentions.visited) : undefined);
    if (!next) return;
    mentions.visit(next);
    jumpToMessage(next);
  };
  const jumpToReaction = async () => {
    const next = countedReactions > 0 ? await findNext("unread_reactions", reactions.visited) : undefined;
    if (!next) return;
    reactions.visit(next);
    jumpToMessage(next);
    markMessagesRead([next], { refresh: true }).catch(() => {});
  };

  const mentionCount =
    countedMentions === null
      ? listed.filter(isNew(mentions.visited)).length
      : Math.max(0, countedMentions - mentions.visited.size);
  const reactionCount = findOnlyIds ? Math.max(0, countedReactions - reactions.visited.size) : 0;
  return {
    mentionCount: useDelayedFlag(mentionCount > 0, SEEN_MS) ? mentionCount : 0,
    reactionCount: useDelayedFlag(reactionCount > 0, SEEN_MS) ? reactionCount : 0,
    unreadReactions: countedReactions,
    jumpToMention,
    jumpToReaction,
  };
}

const NONE: ReadonlySet<string> = new Set();

/** What was gone to since the service last counted. */
function useVisited(count: number | null) {
  const [visited, setVisited] = useKeyedState(count, NONE);
  return useMemo(() => {
    const visitAll = (ids: readonly string[]) =>
      setVisited((now) => (now.size === ids.length && ids.every((id) => now.has(id)) ? now : new Set(ids)));
    return { visited, visitAll, visit: (id: string) => visitAll([...visited, id]) };
  }, [visited, setVisited]);
}
