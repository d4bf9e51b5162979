import { useStore } from "zustand";
import { teamMembersStore } from "@/entities/team-overview/membersStore";
import { Avatar } from "@/shared/ui/avatar/Avatar";

/** Chats name their people, the workspace knows the pictures. */
export function MemberAvatar({ id, name }: { id: string; name: string }) {
  const src = useStore(teamMembersStore, ({ members }) => members.get(id)?.avatarUrl);
  return <Avatar name={name} src={src} size="xs" />;
}
