import { endReplyTo } from "@/entities/drafts/store";
import { threadMessagesCache } from "@/entities/message-pages/cache";
import { messageExistsInInfiniteData } from "@/entities/message-pages/pageMerge";
import type { ReactionOp, ReadMark } from "@/entities/message-pages/pagePatches";
import { findRow } from "@/entities/message-pages/pages";
import {
  CARD_ACTION_MESSAGE_TYPE,
  THREAD_STREAM_EVENT_TYPES,
  type ThreadMessage,
} from "@/entities/messages/records";
import type { MessagesPlace, ThreadIntent } from "@/entities/messages/threadAdapter";
import { threadDetailsCache } from "@/entities/threads/cache";
import { useViewerStore } from "@/entities/users/viewerStore";
import { useMessageSelectionStore } from "@/features/message-selection/store";
import { silenceMessage } from "@/features/playback/players";
import { offers } from "@/shared/config/contours";
import type { ThreadResource } from "@/shared/lib/addresses/threadPaths";
import { diagnosticsLog } from "@/shared/lib/diagnostics/breadcrumbs";
import { threadMergeBreadcrumb } from "@/shared/lib/diagnostics/threadBreadcrumbs";
import { isAttended } from "@/shared/lib/page-lifecycle/useIsAttended";
import { messageSounds } from "@/shared/lib/sounds/messageSounds";
import { createBatcher } from "./createBatcher";
import type { RealtimeFrame } from "./frameBatcher";
import { shouldPlayReceivedSound } from "./receivedSound";
import { forgetHeld, receiveMessage } from "./receiveMessage";
import { traceSendEcho } from "./sendTrace";
import { type SequenceTracker, seedSequenceFromCacheHead } from "./sequence";
import { isThreadMuted, readThreadNotificationMode } from "./threadAlerts";

export interface ThreadEventsContext {
  resource: ThreadResource;
  tracker: SequenceTracker;
  viewerId: () => string | null;
  fillGap: (place: MessagesPlace) => void;
}

export interface ThreadEvents {
  apply(event: ThreadIntent, frame: RealtimeFrame): void;
  /** Writes what waits for the next picture. */
  flush(): void;
  lastReactionAt(): number;
}

const RELATION_LINE = /_relation_(added|removed)$/;

/** Brings what events tell into the cached messages of one thread. */
export function createThreadEvents(
  place: MessagesPlace,
  { resource, tracker, viewerId, fillGap }: ThreadEventsContext,
): ThreadEvents {
  const { client, adapter, scope } = place;
  const { threadId } = scope;
  const { sideEffects } = adapter;
  const readCached = () => threadMessagesCache.getThreadMessagesData(client, scope);
  let lastReactionAt = 0;
  const reactions = createBatcher<ReactionOp>((ops) =>
    threadMessagesCache.applyReactionOps(client, scope, ops),
  );
  const reads = createBatcher<ReadMark>((marks) =>
    threadMessagesCache.applyMessageReads(client, scope, marks),
  );

  const addMessage = (message: ThreadMessage, source: RealtimeFrame["source"]) => {
    if (tracker.last(threadId) === undefined) {
      tracker.advance(threadId, seedSequenceFromCacheHead(readCached()?.pages.flat() ?? []));
    }
    const verdict = tracker.classify(threadId, message.sequence);
    const serverId = message.serverId ?? message.id;
    if (verdict === "duplicate") {
      if (messageExistsInInfiniteData(readCached(), serverId)) return;
      diagnosticsLog.realtime("seq.duplicate_missing_applied", { threadId, messageId: serverId });
    }
    traceSendEcho({ serverId, source, at: Date.now() });
    receiveMessage(place, message);
    const lacksName = THREAD_STREAM_EVENT_TYPES.has(message.type) && !message.streamEvent?.streamName;
    if (lacksName || message.isPartial) threadMessagesCache.refetchThreadSoon(client, scope);
    // Where relations are part of a thread's description, only this line tells of one made in the other thread.
    if (scope.teamId && RELATION_LINE.test(message.type) && !offers("relationNeighbours")) {
      threadDetailsCache.refetchSoon(client, scope);
    }
    const address = { ...scope, resource };
    const hearing = {
      viewerId: viewerId(),
      viewerUuid: useViewerStore.getState().viewer?.uuid ?? null,
      isMuted: isThreadMuted(client, address),
      notificationType: readThreadNotificationMode(client, address),
      cached: readCached(),
    };
    // Where nobody is at the page, a notice rings.
    if (isAttended() && shouldPlayReceivedSound(message, hearing))
      messageSounds.current?.playNotificationSound("received");
    if (verdict === "apply") tracker.advance(threadId, message.sequence);
    if (verdict === "gap") fillGap(place);
  };

  const updateMessage = (message: ThreadMessage, event: string) => {
    const { id } = message;
    const tell = (step: string) => threadMergeBreadcrumb(step, { ...scope, messageId: id });
    if (message.type === CARD_ACTION_MESSAGE_TYPE) {
      tell("updated.hidden_dropped");
      return;
    }
    const data = readCached();
    const cached = data && findRow(data, id);
    if (event !== "message_updated") {
      if (scope.teamId && mayChangePins(place, message, cached))
        threadDetailsCache.refetchSoon(client, scope);
      if (message.isPartial) threadMessagesCache.refetchThreadSoon(client, scope);
    }
    if (cached) threadMessagesCache.directApplyServerMessage(client, scope, message);
    else receiveMessage(place, message);
    tell(cached ? "updated.direct" : "updated.buffer");
  };

  return {
    lastReactionAt: () => lastReactionAt,
    flush() {
      reactions.flush();
      reads.flush();
    },
    apply(parsed, { event, source }) {
      switch (parsed.intent) {
        case "message_added":
          addMessage(parsed.message, source);
          return;
        case "message_updated": {
          const { message } = parsed;
          updateMessage(message, event);
          const id = message.serverId ?? message.id;
          threadDetailsCache.refetchRepliedSoon(client, scope, id);
          if (message.text) sideEffects?.onMessageEdited?.(client, scope, id, message.text);
          return;
        }
        case "message_removed":
          silenceMessage(parsed.messageId);
          useMessageSelectionStore.getState().dropMessage(parsed.messageId);
          endReplyTo(scope.teamId, threadId, parsed.messageId);
          forgetHeld(place, parsed.messageId);
          threadMessagesCache.removeMessage(client, scope, parsed.messageId);
          sideEffects?.onMessageRemoved?.(client, scope, parsed.messageId);
          return;
        case "reaction_added":
        case "reaction_removed": {
          const { intent, reaction: emoji, ...reaction } = parsed;
          lastReactionAt = Date.now();
          reactions.enqueue({ ...reaction, emoji, op: intent === "reaction_added" ? "add" : "remove" });
          return;
        }
        case "read":
          for (const { userName = "", readDate = Date.now(), ...read } of parsed.reads) {
            reads.enqueue({ ...read, userName, readDate });
          }
          return;
        case "pinned":
        case "unpinned": {
          const { messageId, pinnedDate: pinnedAt } = parsed;
          threadMessagesCache.applyEdit(client, scope, messageId, { pinnedAt });
          if (pinnedAt === null) sideEffects?.onUnpinned?.(client, scope, messageId);
          else sideEffects?.onPinned?.(client, scope, messageId);
        }
      }
    },
  };
}

/** Whether the thread's own list of pinned messages may be out of date now. */
function mayChangePins(
  { client, scope }: MessagesPlace,
  { id, pinnedAt, text }: ThreadMessage,
  cached: ThreadMessage | undefined,
): boolean {
  const { pinnedMessages = [] } = threadDetailsCache.readDetails(client, scope) ?? {};
  if (pinnedMessages.some((pinned) => pinned.id === id)) return true;
  return pinnedAt === undefined ? !text : pinnedAt !== (cached?.pinnedAt ?? null);
}
