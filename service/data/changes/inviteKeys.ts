import { Refusal } from "../../server/route.ts";
import { newKey } from "../ids.ts";
import type { InviteKey, Stream, Thread } from "../records.ts";
import type { World } from "../world.ts";
import { addToChat, tellChatChanged } from "./chats.ts";
import { addMember } from "./streams.ts";

const LIFE_S = 24 * 3600;

export function createInviteKey(
  world: World,
  place: Stream | Thread,
  userId: string,
  lifeS: number | null,
): InviteKey {
  const key = { key: newKey(), expiresAt: world.clock.now() + (lifeS ?? LIFE_S) * 1000, createdBy: userId };
  place.inviteKeys.push(key);
  return key;
}

/** The place that a living key opens. */
function find<T extends Stream | Thread>(world: World, places: Iterable<T>, key: string): T {
  for (const place of places) {
    if (place.inviteKeys.some((other) => other.key === key && other.expiresAt > world.clock.now()))
      return place;
  }
  throw new Refusal(404, "INVITE_KEY_NOT_FOUND");
}

export function joinStream(world: World, userId: string, key: string): Stream {
  const stream = find(world, world.streams.values(), key);
  if (stream.userIds.includes(userId)) throw new Refusal(409, "ALREADY_MEMBER");
  addMember(world, stream, userId);
  return stream;
}

export function joinChat(world: World, userId: string, key: string): Thread {
  const chat = find(world, world.threads.values(), key);
  if (chat.userIds.includes(userId)) throw new Refusal(409, "ALREADY_MEMBER");
  addToChat(world, chat, userId, true);
  tellChatChanged(world, chat);
  return chat;
}
