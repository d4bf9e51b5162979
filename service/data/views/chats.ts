import type { Json, Thread } from "../records.ts";
import { unreadOf } from "../unread.ts";
import type { World } from "../world.ts";
import { lastMessageView } from "./messages.ts";
import { personView } from "./people.ts";

/** The other one of a two-person chat. */
export function peerOf(thread: Thread, userId: string): { type: "USER" | "DIGITAL_USER"; id: string } | null {
  if (thread.type !== "PERSONAL_CHAT") return null;
  const person = thread.userIds.find((id) => id !== userId);
  if (person) return { type: "USER", id: person };
  const bot = thread.bots[0];
  return bot ? { type: "DIGITAL_USER", id: bot.id } : null;
}

/** A chat is called differently for each viewer. */
export function threadTitle(world: World, thread: Thread, userId: string): string {
  if (!thread.type.endsWith("_CHAT")) return thread.title ?? "";
  if (thread.type === "SYSTEM_CHAT") return "Уведомления";
  const peer = peerOf(thread, userId);
  if (peer)
    return world.people.get(peer.id)?.name ?? world.bots.get(peer.id)?.name ?? "Удалённый пользователь";
  if (thread.title !== null) return thread.title;
  const others = [...thread.userIds.filter((id) => id !== userId), ...thread.bots.map(({ id }) => id)];
  if (others.length === 0) return "Заметки";
  return others.map((id) => world.people.get(id)?.name ?? world.bots.get(id)?.name ?? "").join(", ");
}

export function threadAvatar(world: World, thread: Thread, userId: string): string | null {
  const peer = peerOf(thread, userId);
  if (!peer) return thread.avatarUrl;
  return world.people.get(peer.id)?.avatarUrl ?? world.bots.get(peer.id)?.avatarUrl ?? null;
}

/** Who a chat is with and what it is called by itself, as far as this service tells it. */
export function peerFields(world: World, thread: Thread, userId: string): Json {
  if (world.missingFeatures.has("chat_peers")) return {};
  return { peer: peerOf(thread, userId), custom_title: thread.title };
}

export const agentsView = ({ agents }: World, { agentIds }: Thread): Json[] =>
  agentIds.flatMap((id) => (agents.has(id) ? [{ id, name: agents.get(id)?.name }] : []));

export function chatRowView(world: World, thread: Thread, userId: string): Json {
  const pin = world.pins
    .get(userId)
    ?.find(({ itemId, folderId }) => itemId === thread.id && folderId === null);
  return {
    id: thread.id,
    type: thread.type,
    title: threadTitle(world, thread, userId),
    avatar_url: threadAvatar(world, thread, userId),
    ...peerFields(world, thread, userId),
    created_date: thread.createdAt,
    updated_date: thread.updatedAt,
    users: thread.userIds.map((id) => personView(world, id)),
    agents: agentsView(world, thread),
    last_message: lastMessageView(world, thread, userId),
    unread_messages_count: unreadOf(world, thread, userId).count,
    ...(pin ? { pinned_date: pin.at } : {}),
  };
}

export const chatUpdateView = (world: World, thread: Thread, userId: string): Json => ({
  thread_id: thread.id,
  title: threadTitle(world, thread, userId),
  avatar_url: threadAvatar(world, thread, userId),
  ...peerFields(world, thread, userId),
});
