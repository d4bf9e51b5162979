import { usePresenceIds } from "@/entities/team-overview/online";
import { useUserPresenceSubscription } from "@/entities/users/realtime";
import { useThreadData } from "@/features/conversation/threadData";

/** Each costs a topic of its own, and among more people nobody looks for one. */
const MAX_FOLLOWED = 50;

/** Follows live who of the conversation is online. */
export function MembersPresence() {
  const { teamId } = useThreadData(({ place }) => place);
  const userIds = usePresenceIds(
    useThreadData(({ people }) => people?.participants?.map(({ id }) => id)) ?? [],
  );
  return userIds
    .slice(0, MAX_FOLLOWED)
    .map((userId) => <MemberPresence key={userId} teamId={teamId} userId={userId} />);
}

function MemberPresence({ teamId, userId }: { teamId: string; userId: string }) {
  useUserPresenceSubscription(teamId, userId);
  return null;
}
