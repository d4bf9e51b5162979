/*
 * Decides who may see, manage and moderate streams, threads and messages. The answers build on
 * each other: memberRole gives the standing in one stream, managesStream adds the workspace roles,
 * and the visibility of threads rests on both. Seeing a thread doesn't mean seeing all of it,
 * since seesMessage and visibleMessages also apply the person's history limit and the stream to
 * which a message is scoped. Most functions return an answer, while those whose names begin with
 * "require" throw a Refusal.
 */
import { Refusal } from "../server/route.ts";
import type { Message, Stream, StreamRole, Thread } from "./records.ts";
import type { World } from "./world.ts";

export const accessDenied = () => new Refusal(403, "ACCESS_DENIED");

const isWorkspaceAdmin = (world: World, userId: string) => {
  const role = world.roles.get(userId);
  return role === "OWNER" || role === "ADMIN";
};

export function memberRole(
  place: Pick<Stream, "userIds" | "ownerId" | "adminIds">,
  userId: string,
): StreamRole | null {
  // Membership comes first: an owner or admin who is missing from userIds has no role at all.
  if (!place.userIds.includes(userId)) return null;
  if (place.ownerId === userId) return "OWNER";
  return place.adminIds.includes(userId) ? "ADMIN" : "USER";
}

/** Settings, people, statuses, fields, mass moves and other people's messages. */
export function managesStream(world: World, stream: Stream, userId: string): boolean {
  const role = memberRole(stream, userId);
  // A workspace admin manages a stream only if he is also in it; without membership the role is
  // null and the result false.
  return role === "OWNER" || role === "ADMIN" || (role === "USER" && isWorkspaceAdmin(world, userId));
}

export function seesThreadOfStream(world: World, stream: Stream, thread: Thread, userId: string): boolean {
  if (!stream.userIds.includes(userId)) return false;
  if (!stream.membersOnlyThreads) return true;
  return (
    thread.userIds.includes(userId) ||
    thread.responsibleId === userId ||
    managesStream(world, stream, userId) ||
    world.roles.get(userId) === "OWNER"
  );
}

/** The stream through which a person sees the thread, null for chats and guests. */
export function streamOfViewer(world: World, thread: Thread, userId: string): Stream | null {
  // The first placement that lets the person in wins, so the order of placements decides which
  // stream is returned.
  for (const { streamId } of thread.placements) {
    const stream = world.streams.get(streamId);
    if (stream && seesThreadOfStream(world, stream, thread, userId)) return stream;
  }
  return null;
}

/** A guest sees one thread of a stream without being in any of its streams. */
export function isGuest(world: World, thread: Thread, userId: string): boolean {
  return (
    thread.type === "STREAM_THREAD" &&
    thread.userIds.includes(userId) &&
    !thread.placements.some(({ streamId }) => world.streams.get(streamId)?.userIds.includes(userId))
  );
}

export function seesThread(world: World, thread: Thread, userId: string): boolean {
  if (thread.type !== "STREAM_THREAD") return thread.userIds.includes(userId);
  return streamOfViewer(world, thread, userId) !== null || isGuest(world, thread, userId);
}

/** Everybody who sees the thread. */
export function audienceOf(world: World, thread: Thread): string[] {
  // This is the thread's own array, not a copy, so callers must not change it.
  if (thread.type !== "STREAM_THREAD") return thread.userIds;
  // Starts with the thread's own people, which brings in guests; the loop then adds stream
  // members, and the set keeps each person once.
  const ids = new Set(thread.userIds.filter((id) => seesThread(world, thread, id)));
  for (const { streamId } of thread.placements) {
    const stream = world.streams.get(streamId);
    for (const id of stream?.userIds ?? []) {
      if (stream && seesThreadOfStream(world, stream, thread, id)) ids.add(id);
    }
  }
  return [...ids];
}

export function seesMessage(world: World, thread: Thread, message: Message, userId: string): boolean {
  // The limit itself is hidden: with a mark at 5, message 5 is out and message 6 is in. This must
  // agree with indexAfter in visibleMessages.
  if (message.sequence <= (thread.historyFrom.get(userId)?.sequence ?? 0)) return false;
  if (!message.scopeStreamId) return true;
  // If the stream no longer exists, nobody sees the message.
  return world.streams.get(message.scopeStreamId)?.userIds.includes(userId) ?? false;
}

/** What of the thread's history one person may see, oldest first. */
export function visibleMessages(world: World, thread: Thread, userId: string): readonly Message[] {
  const from = thread.historyFrom.get(userId)?.sequence ?? 0;
  // Without a limit this is the log's live list, not a copy; cutting at an index spares a check of
  // each message.
  const messages = from ? thread.log.all.slice(thread.log.indexAfter(from)) : thread.log.all;
  return thread.log.hasScoped
    ? messages.filter((message) => seesMessage(world, thread, message, userId))
    : messages;
}

export function isThreadAdmin(thread: Thread, userId: string): boolean {
  // A chat without roles treats everybody as admin, which is why moderates asks for roles first.
  if (!thread.roles) return true;
  return thread.roles.ownerId === userId || thread.roles.adminIds.includes(userId);
}

/** Who may delete what others wrote. */
export function moderates(world: World, thread: Thread, userId: string): boolean {
  if (thread.type === "GROUP_CHAT") return thread.roles !== null && isThreadAdmin(thread, userId);
  const bridge = world.bridges.get(thread.outside?.bridgeId ?? "");
  // For a thread that belongs to a known bridge, the bridge alone decides and placements are not
  // looked at.
  if (bridge) return bridge.ownerId === userId || bridge.adminIds.includes(userId);
  return thread.placements.some(({ streamId }) => {
    const stream = world.streams.get(streamId);
    return stream !== undefined && managesStream(world, stream, userId);
  });
}

export function requireStreamAdmin(world: World, stream: Stream, userId: string): void {
  if (!managesStream(world, stream, userId)) throw accessDenied();
}

/** Two people of whom one has blocked the other can't write to each other. */
export function requireNoBlock(world: World, thread: Thread, userId: string): void {
  if (thread.type !== "PERSONAL_CHAT") return;
  const peer = thread.userIds.find((id) => id !== userId);
  // Nobody else is in the chat, so there is no one to block.
  if (!peer) return;
  // The person's own block is checked first, so when both have blocked each other he is told of
  // his own.
  if (world.blocks.get(userId)?.has(peer)) throw new Refusal(403, "YOU_BLOCKED_USER");
  if (world.blocks.get(peer)?.has(userId)) throw new Refusal(403, "BLOCKED_BY_USER");
}
