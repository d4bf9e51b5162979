import type { AuthorRef, Json } from "../records.ts";
import type { Person, World } from "../world.ts";

const DAY = 86_400_000;

export function personView(world: World, userId: string): Json {
  const person = world.people.get(userId);
  return {
    id: userId,
    name: person?.name ?? "Удалённый пользователь",
    avatar_url: person?.avatarUrl ?? null,
  };
}

export function authorName(world: World, author: AuthorRef): string {
  if (author.name) return author.name;
  return world.people.get(author.id)?.name ?? world.bots.get(author.id)?.name ?? "Удалённый пользователь";
}

export function authorView(world: World, author: AuthorRef | null): Json | null {
  if (!author) return null;
  return {
    kind: author.kind,
    id: author.id,
    name: authorName(world, author),
    avatar_url: world.people.get(author.id)?.avatarUrl ?? world.bots.get(author.id)?.avatarUrl ?? null,
    ...(author.bridgeId ? { bridge_id: author.bridgeId } : {}),
  };
}

const isBlockedBy = (world: World, userId: string, by: string) => world.blocks.get(by)?.has(userId) ?? false;

/** What `viewerId` may know about when somebody was here: the time, or only how long ago. */
export function presenceView(world: World, person: Person, viewerId: string): Json {
  const isBlocked = isBlockedBy(world, viewerId, person.id);
  const hidden =
    viewerId !== person.id &&
    (isBlocked ||
      person.lastSeenVisibility === "NOBODY" ||
      (person.lastSeenVisibility === "CONTACTS" &&
        !world.phoneBooks.get(person.id)?.some((entry) => entry.userId === viewerId)));
  if (!hidden) return { is_online: person.isOnline, last_seen_date: person.lastSeenAt, last_seen: null };
  const away = person.lastSeenAt === null ? Number.POSITIVE_INFINITY : world.clock.now() - person.lastSeenAt;
  const bucket =
    away < 3 * DAY ? "recently" : away < 7 * DAY ? "week" : away < 30 * DAY ? "month" : "long_ago";
  return { is_online: person.isOnline && !isBlocked, last_seen_date: null, last_seen: bucket };
}

export function onlineUsersView(world: World, viewerId: string): Json {
  const online = [...world.people.values()].filter(
    (person) => presenceView(world, person, viewerId).is_online,
  );
  return { user_ids: online.map(({ id }) => id) };
}

export function memberView(world: World, person: Person, viewerId: string): Json {
  return {
    id: person.id,
    uuid: person.id,
    name: person.name,
    avatar_url: person.avatarUrl,
    type: world.roles.get(person.id) ?? "USER",
    ...presenceView(world, person, viewerId),
    is_blocked: isBlockedBy(world, person.id, viewerId),
    is_blocked_by: isBlockedBy(world, viewerId, person.id),
  };
}

export function userView(world: World, person: Person, viewerId: string): Json {
  return {
    id: person.id,
    name: person.name,
    avatar_url: person.avatarUrl,
    ...(world.missingFeatures.has("usernames") ? {} : { username: person.username }),
    ...presenceView(world, person, viewerId),
    is_blocked: isBlockedBy(world, person.id, viewerId),
    is_blocked_by: isBlockedBy(world, viewerId, person.id),
    ...(person.id === viewerId ? ownProfile(person) : {}),
  };
}

const ownProfile = (person: Person): Json => ({
  last_seen_visibility: person.lastSeenVisibility,
  call_transcription: person.callTranscription,
  low_balance_threshold: person.lowBalanceThreshold,
  language: person.language,
  currency: person.currency,
});
