import { onlineUsersView, presenceView } from "../data/views/people.ts";
import type { World } from "../data/world.ts";

/** Somebody comes or goes; each viewer learns as much of it as he may know. */
export function announcePresence(world: World, userId: string, isOnline: boolean, lastSeenAt?: number): void {
  const person = world.people.get(userId);
  if (!person || (person.isOnline === isOnline && lastSeenAt === undefined)) return;
  person.isOnline = isOnline;
  person.lastSeenAt = lastSeenAt ?? world.clock.now();
  const { personal, workspaces } = world.spaces;
  for (const viewerId of world.people.keys()) {
    const payload = { id: userId, ...presenceView(world, person, viewerId) };
    for (const { publisher } of workspaces.values()) {
      publisher.announce(
        `team:presence:${userId}`,
        "user_presence_updated",
        payload,
        (listener) => listener === viewerId,
      );
    }
    if (personal?.publisher.isConnected(viewerId)) {
      personal.publisher.tell(viewerId, "chats:user", "online_users", onlineUsersView(personal, viewerId));
    }
  }
}
