import { useQueryClient } from "@tanstack/react-query";
import { useEffect, useRef } from "react";
import { threadMessagesCache } from "@/entities/message-pages/cache";
import type { ReadMark } from "@/entities/message-pages/pagePatches";
import { THREAD_STREAM_EVENT_TYPES, type ThreadMessage } from "@/entities/messages/records";
import type { ThreadIntent } from "@/entities/messages/threadAdapter";
import type { ThreadScope } from "@/shared/lib/addresses/threadPaths";
import { diagnosticsLog } from "@/shared/lib/diagnostics/breadcrumbs";
import { threadRealtimeBreadcrumb } from "@/shared/lib/diagnostics/threadBreadcrumbs";
import { useStableCallback } from "@/shared/lib/react/useStableCallback";
import { messageSounds } from "@/shared/lib/sounds/messageSounds";
import { asRecord, asText } from "@/shared/lib/wire/fields";
import type { ThreadId } from "@/shared/lib/wire/ids";
import { isUuid } from "@/shared/lib/wire/wireId";
import { type Batcher, createBatcher } from "./createBatcher";
import type { RealtimeFrame } from "./frameBatcher";
import { shouldPlayReceivedSound } from "./receivedSound";
import { traceSendEcho } from "./sendTrace";
import { type SequenceTracker, seedSequenceFromCacheHead } from "./sequence";
import { GAP_REASON, type RunConvergence } from "./useConvergenceRuns";
import type { ThreadConvergenceParams, ThreadPageHooks } from "./useThreadConvergence";

interface FrameRouterInputs {
  params: ThreadConvergenceParams;
  pages: ThreadPageHooks;
  threadId: ThreadId | null;
  tracker: SequenceTracker;
  runConvergence: RunConvergence;
}

/** Turns one event into changes of the thread's messages. */
export function useFrameRouter({
  params,
  pages,
  threadId,
  tracker,
  runConvergence,
}: FrameRouterInputs): (frame: RealtimeFrame) => void {
  const { adapter, buildScope, teamId, viewerId, resolveNotificationType, resolveIsMuted } = params;
  const { sideEffects } = adapter;
  const client = useQueryClient();

  const readBatcherRef = useRef<Batcher<ReadMark>>(null);
  const flushReads = useStableCallback((thread: string, marks: ReadMark[]) => {
    const scope = buildScope(thread);
    if (scope) threadMessagesCache.applyMessageReads(client, scope, marks);
  });
  useEffect(
    () => () => {
      readBatcherRef.current?.dispose();
      readBatcherRef.current = null;
    },
    [],
  );

  const addMessage = (message: ThreadMessage, scope: ThreadScope, source: RealtimeFrame["source"]) => {
    const thread = scope.threadId;
    const readCached = () => threadMessagesCache.getThreadMessagesData(client, scope);
    if (tracker.last(thread) === undefined) {
      tracker.advance(thread, seedSequenceFromCacheHead(readCached()?.pages.flat() ?? []));
    }
    const verdict = tracker.classify(thread, message.sequence);
    const serverId = message.serverId ?? message.id;
    if (verdict === "duplicate") {
      if (pages.hasMessageInCache(thread, serverId)) return;
      diagnosticsLog.realtime("seq.duplicate_missing_applied", { threadId: thread, messageId: serverId });
    }
    traceSendEcho({ serverId, source, at: Date.now() });
    pages.applyServerMessage(scope, message);
    if (THREAD_STREAM_EVENT_TYPES.has(message.type) && !message.streamEvent?.streamName) {
      threadMessagesCache.invalidateThread(client, scope);
    }
    const hearing = {
      viewerId,
      isMuted: resolveIsMuted?.() ?? false,
      notificationType: resolveNotificationType(),
      cached: readCached(),
    };
    if (shouldPlayReceivedSound(message, hearing)) messageSounds.current?.playNotificationSound("received");
    if (verdict === "apply") tracker.advance(thread, message.sequence);
    if (verdict === "gap") void runConvergence(thread, GAP_REASON).catch(() => {});
    if (message.isPartial) pages.scheduleInvalidate(thread);
  };

  const apply = (parsed: ThreadIntent, scope: ThreadScope, { event, source }: RealtimeFrame) => {
    const thread = scope.threadId;
    switch (parsed.intent) {
      case "message_added":
        addMessage(parsed.message, scope, source);
        return;
      case "message_updated": {
        const { message } = parsed;
        if (event === "message_updated") pages.routeMessageUpdated(message);
        else pages.routeThreadMessageUpdated(message);
        const id = message.serverId ?? message.id;
        if (message.text) sideEffects?.onMessageEdited?.(client, scope, id, message.text);
        return;
      }
      case "message_removed":
        pages.removeRealtimeMessage(parsed.messageId);
        threadMessagesCache.removeMessage(client, scope, parsed.messageId);
        sideEffects?.onMessageRemoved?.(client, scope, parsed.messageId);
        return;
      case "reaction_added":
      case "reaction_removed": {
        const { intent, reaction: emoji, ...reaction } = parsed;
        const op = intent === "reaction_added" ? "add" : "remove";
        pages.lastReactionEventAtRef.current = Date.now();
        pages.ensureReactionBatcher().enqueue(thread, { ...reaction, emoji, op });
        return;
      }
      case "read":
        readBatcherRef.current ??= createBatcher(flushReads, { keepsLast: true });
        for (const { userName = "", readDate = Date.now(), ...read } of parsed.reads) {
          readBatcherRef.current.enqueue(thread, { ...read, userName, readDate });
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
  };

  return useStableCallback((frame: RealtimeFrame) => {
    const { event, payload, source } = frame;
    const wire = asRecord(payload);
    if (!wire || !threadId) return;
    const foreign = findForeignThread(threadId, [wire.thread_id, asRecord(wire.message)?.thread_id]);
    if (foreign) {
      threadRealtimeBreadcrumb("foreign_thread_frame", { teamId, threadId, event });
      const details = { event, source, threadId, frameThreadId: foreign };
      diagnosticsLog.realtime("foreign_thread_frame", details);
      return;
    }
    const target = typeof wire.thread_id === "number" ? adapter.asChatId(wire.thread_id) : threadId;
    const scope = buildScope(target);
    if (!scope) return;
    const intent = adapter.resolveIntent(event);
    if (!intent) {
      threadRealtimeBreadcrumb("unknown_event", { teamId, threadId, event });
      return;
    }
    const parsed = adapter.parse(intent, payload, target);
    if (parsed) {
      apply(parsed, scope, frame);
      return;
    }
    const addedId = intent === "message_added" ? adapter.fallbackAddedMessageId?.(payload) : null;
    if (addedId && pages.hasMessageInCache(target, addedId)) return;
    threadRealtimeBreadcrumb("schema_decode_failed", { teamId, threadId, event });
    pages.scheduleInvalidate(target);
  });
}

/** Ids of that kind are never written in two ways, so another one is another thread. */
function findForeignThread(threadId: string, named: unknown[]): string | undefined {
  if (!isUuid(threadId)) return undefined;
  return named
    .map((id) => asText(id)?.trim())
    .find((id) => id !== undefined && isUuid(id) && id.toLowerCase() !== threadId.toLowerCase());
}
