import { usePresenceIds } from "@/entities/team-overview/online";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { useUserPresenceSubscription } from "@/entities/users/realtime";
import { useThreadData } from "@/features/conversation/threadData";
import type { MemberId } from "@/shared/lib/wire/ids";

/** Each costs a topic of its own, and among more people nobody looks for one. */
const MAX_FOLLOWED = 50;

/** Follows live who of the conversation is online. */
export function MembersPresence() {
  const { teamId } = useThreadData(({ place }) => place);
  // Personal chats stand in none: there the one on screen tells of those whom it knows.
  const workspaceId = useActiveWorkspaceId();
  const userIds = usePresenceIds(
    useThreadData(({ people }) => people?.participants?.map(({ id }) => id)) ?? [],
  );
  return userIds
    .slice(0, MAX_FOLLOWED)
    .map((userId) => <MemberPresence key={userId} teamId={teamId || workspaceId} userId={userId} />);
}

function MemberPresence({ teamId, userId }: { teamId: string | null; userId: MemberId }) {
  useUserPresenceSubscription(teamId, userId);
  return null;
}
