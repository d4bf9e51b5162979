import { react } from "../data/changes/changeMessage.ts";
import { readThread } from "../data/changes/readThread.ts";
import { setTyping } from "../data/changes/typing.ts";
import type { Thread } from "../data/records.ts";
import { requireNoBlock, seesMessage, seesThread } from "../data/rights.ts";
import { threadCallView } from "../data/views/calls.ts";
import { Refusal } from "../server/route.ts";
import { type PushHandler, PushRefusal, type TopicCall, type TopicRule } from "../socket/topic.ts";
import { callPushes, visitsCall } from "./calls.ts";

function threadOf({ world, userId, params }: TopicCall): Thread {
  const thread = world.threads.get(params.thread ?? "");
  if (!thread) throw new PushRefusal("invalid_id");
  const isThere = !params.stream || thread.placements.some(({ streamId }) => streamId === params.stream);
  if (!isThere || !seesThread(world, thread, userId)) throw new PushRefusal("access_denied");
  return thread;
}

export function joinThread(call: TopicCall): void {
  threadOf(call);
}

const readMessage: PushHandler = (call) => {
  const { world, userId, payload } = call;
  const thread = threadOf(call);
  if (!Array.isArray(payload.ids)) throw new PushRefusal("invalid_payload");
  const failed: string[] = [];
  let upTo = 0;
  const ids = payload.ids.map(String);
  for (const id of ids) {
    const message = thread.log.get(id);
    if (message && seesMessage(world, thread, message, userId)) upTo = Math.max(upTo, message.sequence);
    else failed.push(id);
  }
  if (upTo) readThread(world, thread, userId, upTo, ids);
  return failed.length > 0 ? { failed_ids: failed } : {};
};

const setReaction =
  (isOn: boolean): PushHandler =>
  (call) => {
    const { world, userId, payload } = call;
    const thread = threadOf(call);
    const message = thread.log.get(String(payload.id));
    if (!message || !seesMessage(world, thread, message, userId)) throw new PushRefusal("MESSAGE_NOT_FOUND");
    if (typeof payload.reaction !== "string" || !payload.reaction) throw new PushRefusal("invalid_payload");
    try {
      requireNoBlock(world, thread, userId);
    } catch (error) {
      throw error instanceof Refusal ? new PushRefusal(error.code) : error;
    }
    if (react(world, thread, message, userId, payload.reaction, isOn)) return {};
    throw new PushRefusal(isOn ? "REACTION_ALREADY_EXISTS" : "REACTION_NOT_FOUND");
  };

const type =
  (isTyping: boolean): PushHandler =>
  (call) => {
    setTyping(call.world, threadOf(call), call.userId, isTyping);
  };

const typing = { thread_typing_start: type(true), thread_typing_stop: type(false) };

export const messagePushes = {
  read_message: readMessage,
  add_message_reaction: setReaction(true),
  remove_message_reaction: setReaction(false),
  ...typing,
};

/** A thread can be opened under several names; they all tell and take the same. */
const NAMES = ["team:stream:{stream}:thread:{thread}", "team:thread:{thread}", "chats:thread:{thread}"];

export const threadTopicRules: TopicRule[] = NAMES.flatMap((topic) => [
  {
    topic,
    isForGuests: true,
    join(call) {
      if (!visitsCall(call)) joinThread(call);
    },
    afterJoin: ({ params, world }) => [
      { event: "call_states_snapshot", payload: threadCallView(world, params.thread ?? "") },
    ],
    pushes: { ...typing, ...callPushes },
  },
  {
    topic: `${topic}:messages`,
    join: joinThread,
    pushes: messagePushes,
  },
]);
