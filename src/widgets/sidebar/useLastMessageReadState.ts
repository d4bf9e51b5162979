import { useStore } from "zustand";
import {
  lastMessageDeliveryState,
  useLastMessageReadersStore,
} from "@/entities/chats/lastMessageReadersStore";
import { useIsMessageGone } from "@/entities/messages/goneMessages";
import { selectTeamMember, teamMembersStore } from "@/entities/team-overview/membersStore";
import { useViewerUuid } from "@/entities/users/viewerStore";
import type { SidebarItem } from "@/features/sidebar-items/items";

/** The mark at the viewer's own last message of a chat; null for everybody else's. */
export function useLastMessageReadState(item: SidebarItem): "read" | "sent" | null {
  const viewerId = useViewerUuid();
  const memberId = useStore(teamMembersStore, (state) => selectTeamMember(state, viewerId)?.id);
  const fromEvents = useLastMessageReadersStore(({ byChat }) => byChat.get(item.id));
  const isGone = useIsMessageGone(fromEvents?.messageId);
  if (item.kind !== "chat" || !viewerId) return null;

  const { lastMessageReads, previewTs, state } = item;
  return lastMessageDeliveryState(
    lastMessageReads,
    isGone ? null : fromEvents,
    [viewerId, memberId],
    previewTs,
    state?.readOutboxMaxId,
  );
}
