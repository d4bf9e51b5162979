import { markLinkedThreadRead, setBridgeMessageReaction } from "@/entities/messages/api";
import { parseBridgeDialogTopic } from "@/shared/lib/addresses/topics";
import { pushResultFromError } from "@/shared/lib/realtime/pushResults";
import type { PushEvent, PushResult } from "@/shared/lib/realtime/topicEvents";
import { asList, asRecord, asText, parseList } from "@/shared/lib/wire/fields";

/** Dialogs behind a bridge take no pushes over the socket: the same requests go out as calls. */
export function createBridgeDialogPushEvent(teamId: string | null | undefined): PushEvent {
  return async (topic, event, payload) => {
    const threadId = parseBridgeDialogTopic(topic)?.threadId;
    const done: PushResult = { topic, event, status: "ack_ok" };
    const refuse = (reason: string): PushResult => ({ ...done, status: "ack_error", payload: { reason } });
    if (!teamId || !threadId) return { ...done, status: "not_ready" };
    const { ids, id, reaction } = asRecord(payload) ?? {};
    try {
      switch (event) {
        case "read_message": {
          // Whoever reads a message has read the ones before it.
          const last = parseList(asList(ids), (messageId) => asText(messageId) || null).at(-1);
          if (last) await markLinkedThreadRead(teamId, threadId, last);
          return done;
        }
        case "add_message_reaction":
        case "remove_message_reaction": {
          if (typeof id !== "string" || typeof reaction !== "string") return refuse("bad_request");
          const isAdded = event === "add_message_reaction";
          await setBridgeMessageReaction(teamId, threadId, id, reaction, isAdded, {
            resource: "bridge_dialog",
          });
          return done;
        }
        case "thread_typing_start":
        case "thread_typing_stop":
          return done;
        default:
          return refuse("unsupported");
      }
    } catch (error) {
      return pushResultFromError(topic, event, error);
    }
  };
}
