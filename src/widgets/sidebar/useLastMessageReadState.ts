import { useStore } from "zustand";
import { selectTeamMember, teamMembersStore } from "@/entities/team-overview/membersStore";
import { useViewerUuid } from "@/entities/users/viewerStore";
import type { SidebarItem } from "@/features/sidebar-items/items";

/** The mark at the viewer's own last message of a chat; null for everybody else's. */
export function useLastMessageReadState({ kind, last, state }: SidebarItem): "read" | "sent" | null {
  const viewerId = useViewerUuid();
  const memberId = useStore(teamMembersStore, (state) => selectTeamMember(state, viewerId)?.id);
  if (kind !== "chat" || !last?.authorId || ![viewerId, memberId].includes(last.authorId)) return null;
  return last.readerIds.length > 0 || state?.readOutboxMaxId === last.id ? "read" : "sent";
}
