import { useQueryClient } from "@tanstack/react-query";
import {
  lastMessageReadersOf,
  newestReaders,
  useLastMessageReadersStore,
} from "@/entities/chats/lastMessageReadersStore";
import { threadMessagesCache } from "@/entities/message-pages/cache";
import { useWhileMessageGone } from "@/entities/messages/goneMessages";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import type { SidebarItem } from "@/features/sidebar-items/items";
import { streamPreviewFromMessages } from "@/features/sidebar-items/messagePreview";
import { asTeamId, toThreadId } from "@/shared/lib/wire/ids";

/**
 * With the last message that the conversation shows. The service goes on telling of a deleted one as long as it can
 * be brought back.
 */
export function useItemWithoutDeleted(item: SidebarItem): SidebarItem {
  const client = useQueryClient();
  const teamId = useActiveWorkspaceId();
  const fromEvents = useLastMessageReadersStore(({ byChat }) => byChat.get(item.id));
  const last = newestReaders(item.lastMessageReads, fromEvents);
  const cached = useWhileMessageGone(last?.messageId, () => {
    const thread = { teamId: asTeamId(teamId ?? ""), threadId: toThreadId(item.id) };
    return threadMessagesCache.getThreadMessagesData(client, thread);
  });
  if (!cached) return item;
  const shown = streamPreviewFromMessages(cached.pages.flat(), 0);
  return {
    ...item,
    previewText: shown?.text ?? null,
    previewTs: shown?.ts ?? 0,
    lastMessageReads: shown ? lastMessageReadersOf(shown.message) : undefined,
  };
}
