import type { Document } from "../data/records.ts";
import { seesThread } from "../data/rights.ts";
import { type PushHandler, PushRefusal, type TopicCall, type TopicRule } from "../socket/topic.ts";
import { callPushes } from "./calls.ts";
import { joinThread, messagePushes } from "./threads.ts";

function documentOf({ world, userId, params }: TopicCall): Document {
  for (const thread of world.threads.values()) {
    const document = thread.documents.find(({ id }) => id === params.document);
    if (document && seesThread(world, thread, userId)) return document;
  }
  throw new PushRefusal("invalid_id");
}

const tellEditing =
  (event: string): PushHandler =>
  ({ world, userId, topic }) => {
    const payload = { user_id: userId, user_name: world.people.get(userId)?.name ?? "" };
    world.publisher.announce(topic, event, payload);
  };

const { read_message, ...rest } = messagePushes;

/** Personal chats where they have a service of their own. */
export const personalTopicRules: TopicRule[] = [
  { topic: "global_users:thread:{thread}", join: joinThread, pushes: callPushes },
  {
    topic: "global_users:thread:{thread}:messages",
    join: joinThread,
    pushes: { ...rest, message_read: read_message },
  },
  {
    topic: "global_users:document:{document}",
    join: (call) => void documentOf(call),
    pushes: {
      start_edit: tellEditing("document_start_edited"),
      stop_edit: tellEditing("document_stop_edited"),
    },
  },
];
