import { useStore } from "zustand";
import type { StreamPerson } from "@/entities/streams/records";
import { teamMembersStore } from "@/entities/team-overview/membersStore";
import { ParticipantAvatarStack } from "@/shared/ui/avatar/ParticipantAvatarStack";

/** The first of a chat's people, and the others under the pointer. */
export function MemberStack({ members }: { members: readonly StreamPerson[] }) {
  const known = useStore(teamMembersStore, (state) => state.members);
  const participants = members.map(({ id, name }) => ({ id, name, avatarUrl: known.get(id)?.avatarUrl }));
  return <ParticipantAvatarStack participants={participants} size="xs" />;
}
