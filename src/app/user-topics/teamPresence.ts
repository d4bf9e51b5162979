import { useQueryClient } from "@tanstack/react-query";
import { useEffect } from "react";
import { teamOverviewCache } from "@/entities/team-overview/cache";
import { useTeamOverviewSelect } from "@/entities/team-overview/queries";
import type { TeamOverviewSnapshot } from "@/entities/team-overview/records";
import { selectTeamUsers } from "@/entities/team-overview/selectors";
import { usePresenceStore } from "@/entities/users/presenceStore";
import { readQueryData } from "@/shared/lib/query/cacheAccess";
import { asRecord, parseList } from "@/shared/lib/wire/fields";
import { normalizeWireId } from "@/shared/lib/wire/wireId";
import type { UserTopic } from "./userTopic";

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
export function onlineUsersTold({ heardAt }: UserTopic, payload: unknown): void {
  const online = parseOnlineUsers(payload);
  if (online) usePresenceStore.getState().applySnapshot(online, heardAt);
}

/** Until the socket speaks, and where it never tells, the list of people says who is online. */
export function useSeedPresenceFromOverview(teamId: string | null): void {
  const client = useQueryClient();
  const { data: users } = useTeamOverviewSelect(teamId, selectTeamUsers);
  useEffect(() => {
    if (!users || !teamId) return;
    const overview = readQueryData<TeamOverviewSnapshot>(client, teamOverviewCache.keys.snapshot({ teamId }));
    const people = users.map((user) => ({ ...user, key: user.uuid ?? user.id }));
    const { applySnapshot, applyLastSeen } = usePresenceStore.getState();
    const online = people.filter(({ isOnline }) => isOnline).map(({ key }) => key);
    // An incomplete answer may tell of nobody whether he is there, which takes nobody away.
    if (people.some(({ isOnline }) => isOnline !== undefined)) applySnapshot(online, overview?.askedAt);
    applyLastSeen(people.map((person) => [person.key, person]));
  }, [client, teamId, users]);
}
