import type { Message, Thread } from "../records.ts";
import { audienceOf, seesMessage } from "../rights.ts";
import { announceMessages } from "../topics.ts";
import { messageView } from "../views/messages.ts";
import type { World } from "../world.ts";
import { tellUnread } from "./messageEvents.ts";

/** A message for one stream becomes one for everybody in the thread. */
export function shareWithAll(world: World, thread: Thread, message: Message): void {
  if (!message.scopeStreamId) return;
  const knew = new Set(audienceOf(world, thread).filter((id) => seesMessage(world, thread, message, id)));
  message.scopeStreamId = null;
  const payload = { thread_id: thread.id, message: messageView(world, thread, message) };
  announceMessages(world, thread, "thread_message_updated", payload, (id) => knew.has(id));
  announceMessages(world, thread, "thread_message_added", payload, (id) => !knew.has(id));
  for (const id of audienceOf(world, thread)) if (!knew.has(id)) tellUnread(world, thread, id);
}
