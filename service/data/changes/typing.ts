import type { Thread } from "../records.ts";
import { announceThread } from "../topics.ts";
import type { World } from "../world.ts";

/** A client that goes away in the middle of a word doesn't type for ever. */
const ENDS_AFTER_MS = 6000;

export function setTyping(world: World, thread: Thread, userId: string, isTyping: boolean): void {
  const key = `${thread.id} ${userId}`;
  world.typing.get(key)?.();
  world.typing.delete(key);
  tell(world, thread, userId, isTyping ? "start" : "stop");
  if (!isTyping) return;
  const undo = world.later(ENDS_AFTER_MS, () => {
    world.typing.delete(key);
    tell(world, thread, userId, "stop");
  });
  world.typing.set(key, undo);
}

function tell(world: World, thread: Thread, userId: string, state: "start" | "stop"): void {
  const name = world.people.get(userId)?.name ?? world.bots.get(userId)?.name ?? "";
  const payload = { thread_id: thread.id, state, user_id: userId, user_name: name };
  announceThread(world, thread, "thread_typing", payload, (id) => id !== userId);
}
