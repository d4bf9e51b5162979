import { newId } from "../ids.ts";
import type { Attachment, Channel, ChannelMessage, ChannelThread } from "../records.ts";
import { channelAuthor, channelCallView, channelMessageView, usesChannel } from "../views/channels.ts";
import type { World } from "../world.ts";

/** Somebody writes into a channel; without an author the channel itself does. */
export function writeToChannel(
  world: World,
  channel: Channel,
  thread: ChannelThread,
  text: string,
  rest: { author?: ChannelMessage["author"]; attachments?: Attachment[]; repliedId?: string | null } = {},
): ChannelMessage {
  const message: ChannelMessage = {
    id: newId(),
    author: channelAuthor(channel),
    text,
    createdAt: world.clock.now(),
    repliedId: null,
    attachments: [],
    ...rest,
  };
  thread.messages.push(message);
  world.publisher.announce(`team:channels:${channel.id}:messages`, "thread_message_added", {
    thread_id: thread.id,
    linked_thread_id: thread.linkedThreadId,
    message: channelMessageView(channel, message),
  });
  return message;
}

/** A visitor has told the name. */
export function renameChannelThread(
  world: World,
  channel: Channel,
  thread: ChannelThread,
  title: string,
): void {
  thread.title = title;
  world.publisher.announce(`team:channels:${channel.id}:messages`, "thread_updated", {
    thread_id: thread.id,
    linked_thread_id: thread.linkedThreadId,
  });
}

function setCall(world: World, channel: Channel, thread: ChannelThread, call: ChannelThread["call"]): void {
  thread.call = call;
  world.publisher.announce("team:sip", "sip_call_state", channelCallView(channel, thread), (id) =>
    usesChannel(world, channel, id),
  );
}

const FIRST_RING_MS = 20_000;
const PAUSE_MS = 240_000;
const RINGS_MS = 25_000;

/** A contact calls, and after a while gives up. */
export function ringChannel(world: World, channel: Channel, thread: ChannelThread): void {
  setCall(world, channel, thread, "ringing");
  world.later(RINGS_MS / world.script.speed, () => setCall(world, channel, thread, null));
}

/** While somebody watches a telephone channel, now and then a contact calls. */
export function ringWhileWatched(world: World, channel: Channel, userId: string): void {
  const isRinging = [...channel.threads.values()].some(({ call }) => call);
  if (!world.script.answers || channel.globalId !== "phone-line" || isRinging) return;
  const wait = (ms: number, run: () => void) => world.later(ms / world.script.speed, run);
  const ring = (turn: number) => {
    const threads = [...channel.threads.values()];
    const thread = threads[turn % threads.length];
    if (!thread || !world.publisher.isConnected(userId)) return;
    ringChannel(world, channel, thread);
    wait(PAUSE_MS, () => ring(turn + 1));
  };
  wait(FIRST_RING_MS, () => ring(0));
}
