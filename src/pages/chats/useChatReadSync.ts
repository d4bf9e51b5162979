import { useQueryClient } from "@tanstack/react-query";
import { useEffect } from "react";
import { conversationKey } from "@/entities/conversations/key";
import { tellConversation } from "@/entities/conversations/rows";
import { teamOverviewCache } from "@/entities/team-overview/cache";
import { useReadOnScreen } from "@/features/conversation/useReadOnScreen";
import { setConversationUnreadMark } from "@/features/conversation-actions/api";

/** A chat that is read on screen counts as read in the lists too. */
export function useChatReadSync({ teamId, chatId }: { teamId: string; chatId: string }): void {
  const client = useQueryClient();
  useReadOnScreen({ teamId, threadId: chatId }, () => {
    // The service tells this too, as soon as there is a line.
    tellConversation(conversationKey(teamId, chatId), { is: "counted", unread: 0, mentions: 0 });
  });

  // The service takes a mark away when others' messages are read, but a chat may hold none.
  useEffect(() => {
    const address = { threadId: chatId, streamId: null };
    const state = teamOverviewCache.readConversationStateFromOverview(client, { teamId }, address);
    if (!state?.markedUnread) return;
    teamOverviewCache.patchConversationState(client, { teamId }, address, { markedUnread: false });
    setConversationUnreadMark(teamId, { kind: "chat", id: chatId }, false).catch(() => {});
  }, [client, teamId, chatId]);
}
