import { useStore } from "zustand";
import {
  lastMessageDeliveryState,
  useLastMessageReadersStore,
} from "@/entities/chats/lastMessageReadersStore";
import { selectTeamMember, teamMembersStore } from "@/entities/team-overview/membersStore";
import { useViewerUuid } from "@/entities/users/viewerStore";
import type { SidebarItem } from "@/features/sidebar-items/items";
import { wireIdsEqual } from "@/shared/lib/wire/wireId";

/** The mark at the viewer's own last message of a chat; null for everybody else's. */
export function useLastMessageReadState(item: SidebarItem): "read" | "sent" | null {
  const viewerId = useViewerUuid();
  const memberId = useStore(teamMembersStore, (state) => selectTeamMember(state, viewerId)?.id);
  const fromEvents = useLastMessageReadersStore(({ byChat }) => byChat.get(item.id));
  if (item.kind !== "chat" || !viewerId) return null;

  const { lastMessageReads, previewTs, state } = item;
  const delivery = lastMessageDeliveryState(lastMessageReads, fromEvents, [viewerId, memberId], previewTs);
  const messageId = fromEvents?.messageId ?? lastMessageReads?.messageId;
  const isReadByAll = state?.readOutboxMaxId && wireIdsEqual(state.readOutboxMaxId, messageId);
  return delivery === "sent" && isReadByAll ? "read" : delivery;
}
