import { normalizeWireId } from "@/shared/lib/wire/wireId";
import type { OverviewId, TeamMember, TeamOverviewSnapshot } from "./records";

interface Row {
  id: OverviewId;
}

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
    digital_users: union(previous.digital_users, partial.digital_users),
    builder: partial.builder ?? previous.builder,
    system_chat_id: partial.system_chat_id ?? previous.system_chat_id,
    name_required: partial.name_required,
    partial: true,
  };
  if (previous.guest_threads || partial.guest_threads) {
    merged.guest_threads = union(previous.guest_threads, partial.guest_threads);
  }
  if (previous.bridge_threads || partial.bridge_threads) {
    merged.bridge_threads = union(previous.bridge_threads, partial.bridge_threads);
  }
  return merged;
}

function mergeUsers(previous: TeamMember[], partial: TeamMember[]): TeamMember[] {
  const known = new Map(previous.map((user) => [keyOf(user), user]));
  return union(previous, partial).map((user) => {
    const old = known.get(keyOf(user));
    if (!old || old === user) return user;
    const { is_online, is_blocked, is_blocked_by } = old;
    return {
      ...user,
      is_online: user.is_online ?? is_online,
      is_blocked: user.is_blocked ?? is_blocked,
      is_blocked_by: user.is_blocked_by ?? is_blocked_by,
    };
  });
}

function union<T extends Row>(previous: T[] = [], partial: T[] = []): T[] {
  const named = new Set(partial.map(keyOf));
  return [...partial, ...previous.filter((row) => !named.has(keyOf(row)))];
}

const keyOf = ({ id }: Row) => normalizeWireId(id) ?? `raw:${id}`;
