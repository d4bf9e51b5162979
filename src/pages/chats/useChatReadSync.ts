import { useQueryClient } from "@tanstack/react-query";
import { useEffect } from "react";
import { personalChatsCache } from "@/entities/chats/cache";
import { teamOverviewCache } from "@/entities/team-overview/cache";
import type { TeamOverviewSnapshot } from "@/entities/team-overview/records";
import { onThreadMarkedRead } from "@/entities/threads/readSignal";
import {
  findThreadUnreadCount,
  forgetOpenUnreadCount,
  rememberOpenUnreadCount,
} from "@/entities/threads/unreadAtOpen";
import { setConversationUnreadMark } from "@/features/conversation-actions/api";
import { useDocumentVisible } from "@/shared/lib/page-lifecycle/useDocumentVisible";
import { readQueryData } from "@/shared/lib/query/cacheAccess";

/** A chat that is read on screen counts as read in the lists too. */
export function useChatReadSync({ teamId, chatId }: { teamId: string; chatId: string }): void {
  const client = useQueryClient();
  const isVisible = useDocumentVisible();
  useEffect(() => {
    if (!isVisible) return;
    const overviewKey = teamOverviewCache.keys.snapshot({ teamId });
    const overview = readQueryData<TeamOverviewSnapshot>(client, overviewKey);
    rememberOpenUnreadCount(chatId, findThreadUnreadCount(overview, chatId));
    return onThreadMarkedRead(chatId, () => {
      forgetOpenUnreadCount(chatId);
      personalChatsCache.markChatRead(client, teamId, chatId);
      teamOverviewCache.applyChatUnreadPatch(client, { teamId }, [{ chatId, count: 0 }]);
    });
  }, [client, isVisible, teamId, chatId]);

  // The service takes a mark away when others' messages are read, but a chat may hold none.
  useEffect(() => {
    const address = { threadId: chatId, streamId: null };
    const state = teamOverviewCache.readConversationStateFromOverview(client, { teamId }, address);
    if (!state?.markedUnread) return;
    teamOverviewCache.patchConversationState(client, { teamId }, address, { markedUnread: false });
    setConversationUnreadMark(teamId, { kind: "chat", id: chatId }, false).catch(() => {});
  }, [client, teamId, chatId]);
}
