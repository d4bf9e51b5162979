import { threadMessagesCache } from "@/entities/message-pages/cache";
import { messageExistsInInfiniteData } from "@/entities/message-pages/pageMerge";
import type { MessagesPlace } from "@/entities/messages/threadAdapter";
import { diagnosticsLog } from "@/shared/lib/diagnostics/breadcrumbs";
import { threadRealtimeBreadcrumb } from "@/shared/lib/diagnostics/threadBreadcrumbs";
import { asRecord, asText } from "@/shared/lib/wire/fields";
import { isUuid } from "@/shared/lib/wire/wireId";
import { createFrameBatcher, type RealtimeFrame } from "./frameBatcher";
import { createThreadEvents, type ThreadEventsContext } from "./threadEvents";

interface FrameRouter {
  hear(frame: RealtimeFrame): void;
  /** Writes what waits for the next picture. */
  flush(): void;
  lastReactionAt(): number;
}

/** Finds out what the events of an open thread mean, and for which thread. */
export function createFrameRouter(open: MessagesPlace, context: ThreadEventsContext): FrameRouter {
  const { client, adapter, scope } = open;
  const { teamId, threadId } = scope;
  const events = createThreadEvents(open, context);

  const process = (frame: RealtimeFrame) => {
    const { event, payload, source } = frame;
    const wire = asRecord(payload);
    if (!wire) return;
    const foreign = findForeignThread(threadId, [wire.thread_id, asRecord(wire.message)?.thread_id]);
    if (foreign) {
      threadRealtimeBreadcrumb("foreign_thread_frame", { teamId, threadId, event });
      const details = { event, source, threadId, frameThreadId: foreign };
      diagnosticsLog.realtime("foreign_thread_frame", details);
      return;
    }
    const intent = adapter.resolveIntent(event);
    if (!intent) {
      threadRealtimeBreadcrumb("unknown_event", { teamId, threadId, event });
      return;
    }
    const target = typeof wire.thread_id === "number" ? adapter.asChatId(wire.thread_id) : threadId;
    const place = target === threadId ? open : { client, adapter, scope: { ...scope, threadId: target } };
    const parsed = adapter.parse(intent, payload, target);
    if (parsed) {
      const hearing = place === open ? events : createThreadEvents(place, context);
      hearing.apply(parsed, frame);
      return;
    }
    const addedId = intent === "message_added" ? adapter.fallbackAddedMessageId?.(payload) : null;
    const cached = threadMessagesCache.getThreadMessagesData(client, place.scope);
    if (addedId && messageExistsInInfiniteData(cached, addedId)) return;
    threadRealtimeBreadcrumb("schema_decode_failed", { teamId, threadId, event });
    threadMessagesCache.refetchThreadSoon(client, place.scope);
  };
  const batcher = createFrameBatcher({
    process,
    shouldBatch: ({ event }) => adapter.resolveIntent(event) === "message_added",
  });

  return {
    hear: batcher.enqueue,
    flush() {
      batcher.flush();
      events.flush();
    },
    lastReactionAt: events.lastReactionAt,
  };
}

/** Ids of that kind are never written in two ways, so another one is another thread. */
function findForeignThread(threadId: string, named: unknown[]): string | undefined {
  if (!isUuid(threadId)) return undefined;
  return named
    .map((id) => asText(id)?.trim())
    .find((id) => id !== undefined && isUuid(id) && id.toLowerCase() !== threadId.toLowerCase());
}
