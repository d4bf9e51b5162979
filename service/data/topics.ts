import { isVisitor } from "./calls.ts";
import type { Json, Thread } from "./records.ts";
import type { World } from "./world.ts";

/** The personal topic that tells about this thread. */
export const userTopic = ({ type }: Thread) => (type.endsWith("_CHAT") ? "chats:user" : "team:user");

/** The one that counts what is unread in it: a workspace with a server of its own has one list for everything. */
export const countsTopic = ({ kind }: World, thread: Thread) =>
  kind === "registry" ? "team:user" : userTopic(thread);

/** All names under which the thread's own topic can be joined. */
function threadTopics(thread: Thread): string[] {
  if (thread.outside) return [`team:bridges:${thread.outside.bridgeId}:dialogs:${thread.id}`];
  const own = `team:thread:${thread.id}`;
  if (thread.type !== "STREAM_THREAD") return [`chats:thread:${thread.id}`, own];
  return [...thread.placements.map(({ streamId }) => `team:stream:${streamId}:thread:${thread.id}`), own];
}

type Only = (userId: string) => boolean;

export function announceThread(
  world: World,
  thread: Thread,
  event: string,
  payload: Json,
  only?: Only,
): void {
  // Whoever has come by a link hears of the call alone.
  const hears: Only = (id) => !isVisitor(world, thread, id) && (only?.(id) ?? true);
  for (const topic of threadTopics(thread)) world.publisher.announce(topic, event, payload, hears);
}

export function announceMessages(
  world: World,
  thread: Thread,
  event: string,
  payload: Json,
  only?: Only,
): void {
  // A dialog's own topic carries its messages too.
  const suffix = thread.outside ? "" : ":messages";
  for (const topic of threadTopics(thread)) world.publisher.announce(topic + suffix, event, payload, only);
}

export function announceStream(world: World, streamId: string, event: string, payload: Json): void {
  world.publisher.announce(`team:stream:${streamId}`, event, payload);
}

/** The stream's list and board. */
export function announceBoard(
  world: World,
  streamIds: readonly string[],
  event: string,
  payload: Json,
  only?: Only,
): void {
  for (const id of streamIds) {
    world.publisher.announce(`team:stream:${id}:chat`, event, payload, only);
    world.publisher.announce(`team:stream:${id}:kanban`, event, payload, only);
  }
}
