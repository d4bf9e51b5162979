import { useQueryClient } from "@tanstack/react-query";
import { threadMessagesCache } from "@/entities/message-pages/cache";
import { useWhileMessageGone } from "@/entities/messages/goneMessages";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import type { SidebarItem } from "@/features/sidebar-items/items";
import { lastMessageAmong } from "@/features/sidebar-items/lastMessage";
import { asTeamId, toThreadId } from "@/shared/lib/wire/ids";

/**
 * With the last message that the conversation shows. The service goes on telling of a deleted one as long as it can
 * be brought back.
 */
export function useItemWithoutDeleted(item: SidebarItem): SidebarItem {
  const client = useQueryClient();
  const teamId = useActiveWorkspaceId();
  const cached = useWhileMessageGone(item.last?.id ?? undefined, () => {
    const thread = { teamId: asTeamId(teamId ?? ""), threadId: toThreadId(item.id) };
    return threadMessagesCache.getThreadMessagesData(client, thread);
  });
  if (!cached) return item;
  const last = lastMessageAmong(cached.pages.flat());
  return { ...item, last, previewText: last?.text ?? null };
}
