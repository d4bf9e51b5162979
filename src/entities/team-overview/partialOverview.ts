import type { TeamMember, TeamOverviewSnapshot } from "./records";

/** What an incomplete answer leaves out may still exist, so it replaces and adds, but never removes. */
export function mergePartialOverview(
  previous: TeamOverviewSnapshot,
  partial: TeamOverviewSnapshot,
): TeamOverviewSnapshot {
  const merged: TeamOverviewSnapshot = {
    users: mergeUsers(previous.users, partial.users),
    streams: union(previous.streams, partial.streams),
    agents: union(previous.agents, partial.agents),
    chats: union(previous.chats, partial.chats),
    bridges: union(previous.bridges, partial.bridges),
    apps: union(previous.apps, partial.apps),
    digitalUsers: union(previous.digitalUsers, partial.digitalUsers),
    builder: partial.builder ?? previous.builder,
    systemChatId: partial.systemChatId ?? previous.systemChatId,
    nameRequired: partial.nameRequired,
    partial: true,
  };
  if (previous.guestThreads || partial.guestThreads) {
    merged.guestThreads = union(previous.guestThreads, partial.guestThreads);
  }
  if (previous.bridgeThreads || partial.bridgeThreads) {
    merged.bridgeThreads = union(previous.bridgeThreads, partial.bridgeThreads);
  }
  return merged;
}

function mergeUsers(previous: TeamMember[], partial: TeamMember[]): TeamMember[] {
  const known = new Map(previous.map((user) => [user.id, user]));
  return union(previous, partial).map((user) => {
    const old = known.get(user.id);
    if (!old || old === user) return user;
    const { isOnline, isBlocked, isBlockedBy } = old;
    return {
      ...user,
      isOnline: user.isOnline ?? isOnline,
      isBlocked: user.isBlocked ?? isBlocked,
      isBlockedBy: user.isBlockedBy ?? isBlockedBy,
    };
  });
}

function union<T extends { id: string }>(previous: T[] = [], partial: T[] = []): T[] {
  const named = new Set(partial.map(({ id }) => id));
  return [...partial, ...previous.filter(({ id }) => !named.has(id))];
}
