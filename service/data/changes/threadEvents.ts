import type { Json, Thread } from "../records.ts";
import { audienceOf, isGuest } from "../rights.ts";
import { announceBoard, announceThread } from "../topics.ts";
import { guestThreadView, placementsView } from "../views/threads.ts";
import type { World } from "../world.ts";
import { endAccessOutside } from "./appAccess.ts";
import { loseCall } from "./calls.ts";
import { postMessage } from "./sendMessage.ts";

export const streamIdsOf = (thread: Thread) => thread.placements.map(({ streamId }) => streamId);

/** A line in the thread that says what somebody has changed. */
export function writeEvent(
  world: World,
  thread: Thread,
  userId: string,
  type: string,
  text: string,
  info?: { old_data?: Json; new_data?: Json },
): void {
  const extras = info ? { activity_info: { old_data: null, new_data: null, ...info } } : {};
  postMessage(world, { kind: "user", id: userId }, thread, { type, text, extras });
}

export function tellThreadChanged(world: World, thread: Thread): void {
  thread.updatedAt = world.clock.now();
  const payload = { thread_id: thread.id, title: thread.title, streams: placementsView(world, thread) };
  announceThread(world, thread, "thread_updated", payload);
  announceBoard(world, streamIdsOf(thread), "thread_updated", payload);
  for (const id of thread.userIds) {
    if (!isGuest(world, thread, id)) continue;
    const guest = { thread: guestThreadView(world, thread, id) };
    world.publisher.tell(id, "team:user", "guest_thread_updated", guest);
  }
}

/** What people of the thread see differently after its streams or people have changed. */
export function watchAudience(world: World, thread: Thread): () => void {
  const before = new Map(audienceOf(world, thread).map((id) => [id, isGuest(world, thread, id)]));
  return () => {
    const after = audienceOf(world, thread);
    const { publisher } = world;
    for (const id of after) {
      if (isGuest(world, thread, id) && before.get(id) !== true) {
        publisher.tell(id, "team:user", "guest_thread_added", { thread: guestThreadView(world, thread, id) });
      } else if (before.get(id) === true && !isGuest(world, thread, id)) {
        const payload = { thread_ids: [thread.id], stream_id: streamIdsOf(thread)[0] ?? null };
        publisher.tell(id, "team:user", "guest_threads_collapsed", payload);
      }
    }
    for (const [id, wasGuest] of before) {
      if (after.includes(id)) continue;
      if (wasGuest) publisher.tell(id, "team:user", "guest_thread_removed", { thread_id: thread.id });
      loseCall(world, thread, id);
      publisher.revoke(id, `team:thread:${thread.id}`, "access_revoked");
      endAccessOutside(world, id);
    }
  };
}
