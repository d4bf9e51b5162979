/*
 * Keeps which phone calls ring or run, per channel and per conversation of a channel. Single
 * events pass through `nextChannelCalls` on top of what is stored, while a snapshot runs the same
 * reducer from nothing, so calls it doesn't name disappear. Both results go through
 * `replaceEqualDeep`, which keeps the old objects wherever nothing changed, so that a repeated
 * event doesn't wake the store's subscribers.
 */
import { replaceEqualDeep } from "@tanstack/react-query";
import { create } from "zustand";
import { registerResetStep } from "@/shared/lib/session/resetSteps";
import { id, oneOf, type Parsed, record } from "@/shared/lib/wire/record";

type RunningState = "ringing" | "active";

interface ChannelThreadCall {
  channelId: string;
  threadId: string;
  /** The conversation of the workspace in which the call is answered. */
  linkedThreadId: string | null;
  state: RunningState;
}

/** Phone calls that reach the workspace over its channels. */
interface ChannelCalls {
  byChannel: Readonly<Record<string, RunningState>>;
  /** By channel and conversation, as in "5:12". */
  byThread: Readonly<Record<string, ChannelThreadCall>>;
}

const NO_CALLS: ChannelCalls = { byChannel: {}, byThread: {} };

type ChannelCallEvent = Parsed<typeof parseChannelCallState>;
export const parseChannelCallState = record({
  channelId: id("channel_id"),
  threadId: id("thread_id").orNull,
  linkedThreadId: id("linked_thread_id").orNull,
  state: oneOf("ringing", "active", "ended")("state"),
});

/** Of the workspace on screen. */
export const useChannelCallStore = create<ChannelCalls>()(() => NO_CALLS);

export const forgetChannelCalls = (): void => useChannelCallStore.setState(NO_CALLS);
registerResetStep(forgetChannelCalls);

export const applyChannelCallEvent = (event: ChannelCallEvent): void =>
  useChannelCallStore.setState((calls) => replaceEqualDeep(calls, nextChannelCalls(calls, event)));

/** These are all that run. */
export const applyChannelCallSnapshot = (events: readonly ChannelCallEvent[]): void =>
  useChannelCallStore.setState((calls) => replaceEqualDeep(calls, events.reduce(nextChannelCalls, NO_CALLS)));

function nextChannelCalls(calls: ChannelCalls, event: ChannelCallEvent): ChannelCalls {
  const { channelId, threadId, linkedThreadId, state } = event;
  const { byChannel } = calls;
  // Without a conversation only the channel's own state can change. The next event that names a
  // conversation works that state out anew from `byThread` and replaces it.
  if (threadId === null) {
    return { ...calls, byChannel: put(byChannel, channelId, nextState(byChannel[channelId], state)) };
  }
  const key = `${channelId}:${threadId}`;
  const next = nextState(calls.byThread[key]?.state, state);
  // An ended call gives undefined here, and `put` then takes its key out.
  const byThread = put(calls.byThread, key, next && { channelId, threadId, linkedThreadId, state: next });
  const states = Object.values(byThread).flatMap((call) => (call.channelId === channelId ? call.state : []));
  // One talk outweighs any ringing: with "5:12" ringing and "5:13" active, channel 5 is active.
  // When 5:13 ends it falls back to ringing, and when 5:12 ends too, `states[0]` is undefined and
  // the channel leaves `byChannel`.
  const ofChannel = states.includes("active") ? "active" : states[0];
  return { byThread, byChannel: put(byChannel, channelId, ofChannel) };
}

/** A late ringing doesn't end a talk. */
function nextState(before: RunningState | undefined, next: ChannelCallEvent["state"]) {
  if (next === "ended") return undefined;
  return before === "active" ? before : next;
}

function put<Value>(values: Readonly<Record<string, Value>>, key: string, value: Value | undefined) {
  // Copies without the key instead of deleting it, since the stored records, `NO_CALLS` among
  // them, are shared and must stay unchanged.
  const { [key]: _, ...others } = values;
  return value === undefined ? others : { ...others, [key]: value };
}
