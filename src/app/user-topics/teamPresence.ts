import { useEffect } from "react";
import { useTeamOverviewSelect } from "@/entities/team-overview/queries";
import { selectTeamUsers } from "@/entities/team-overview/selectors";
import { usePresenceStore } from "@/entities/users/presenceStore";
import { asRecord, parseList } from "@/shared/lib/wire/fields";
import { normalizeWireId } from "@/shared/lib/wire/wireId";

/** An empty list is one too: nobody is online. */
export function parseOnlineUsers(payload: unknown): string[] | null {
  const ids = asRecord(payload)?.user_ids;
  if (!Array.isArray(ids)) return null;
  return parseList(ids, (id) => {
    const isBrokenNumber = typeof id === "number" && !(Number.isSafeInteger(id) && id > 0);
    return isBrokenNumber ? null : normalizeWireId(id);
  });
}

/** The service tells it after each join. */
export function onlineUsersTold(_topic: unknown, payload: unknown): void {
  const online = parseOnlineUsers(payload);
  if (online) usePresenceStore.getState().applySnapshot(online);
}

/** Until the socket speaks, and where it never tells, the list of people says who is online. */
export function useSeedPresenceFromOverview(teamId: string | null): void {
  const { data: users } = useTeamOverviewSelect(teamId, selectTeamUsers);
  useEffect(() => {
    if (!users) return;
    const people = users.map((user) => ({ ...user, key: user.uuid ?? user.id }));
    const { applySnapshot, applyLastSeen } = usePresenceStore.getState();
    applySnapshot(people.filter(({ isOnline }) => isOnline).map(({ key }) => key));
    applyLastSeen(people.map((person) => [person.key, person]));
  }, [users]);
}
