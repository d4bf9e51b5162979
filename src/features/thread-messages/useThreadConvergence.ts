import { useCallback, useEffect, useEffectEvent, useRef, useState } from "react";
import type { ThreadMessage } from "@/entities/messages/records";
import type { ThreadAdapter } from "@/entities/messages/threadAdapter";
import type { NotificationMode } from "@/entities/notifications/records";
import type { ThreadScope } from "@/shared/lib/addresses/threadPaths";
import { diagnosticsLog } from "@/shared/lib/diagnostics/breadcrumbs";
import { isReturnFromBackground } from "@/shared/lib/page-lifecycle/pageLifecycle";
import { useStableCallback } from "@/shared/lib/react/useStableCallback";
import type { PushEvent } from "@/shared/lib/realtime/topicEvents";
import { useRejoinResync } from "@/shared/lib/realtime/useRejoinResync";
import { createFrameBatcher, type FrameBatcher, type RealtimeFrame } from "./frameBatcher";
import type { BroadcastEvent } from "./realtimeBroadcast";
import { createSequenceTracker } from "./sequence";
import { type RunConvergence, useConvergenceRuns } from "./useConvergenceRuns";
import { useFrameRouter } from "./useFrameRouter";
import type { ReactionBatcher } from "./useReactionBatcher";

type Id = string;

export interface ThreadConvergenceParams {
  chatId: Id | null | undefined;
  token: string | null | undefined;
  accessEnabled: boolean;
  adapter: ThreadAdapter;
  buildScope: (threadId: Id | null | undefined) => ThreadScope | null;
  subscribeBroadcast?: (handler: (event: BroadcastEvent) => void) => () => void;
  teamId: string | null | undefined;
  streamId?: Id | null;
  viewerId: string | null;
  resolveNotificationType: () => NotificationMode | null;
  resolveIsMuted?: () => boolean;
}

/** What the pages of the thread offer to its events. */
export interface ThreadPageHooks {
  applyServerMessage: (scope: ThreadScope, message: ThreadMessage) => void;
  routeThreadMessageUpdated: (message: ThreadMessage) => void;
  routeMessageUpdated: (message: ThreadMessage) => void;
  removeRealtimeMessage: (messageId: string) => void;
  hasMessageInCache: (threadId: Id, messageId: string) => boolean;
  scheduleInvalidate: (threadId: Id) => void;
  ensureReactionBatcher: () => ReactionBatcher;
  lastReactionEventAtRef: { current: number };
}

export interface ThreadConvergence {
  isTopicReady: boolean;
  joinCount: number;
  pushEvent: PushEvent;
  messageTopic: string | null;
  runConvergence: RunConvergence;
}

/** A topic that comes back this soon after the first join has missed nothing. */
const REJOIN_GRACE_MS = 3000;

/** Hears the thread's events, brings them into its messages, and catches up when some were missed. */
export function useThreadConvergence(
  params: ThreadConvergenceParams,
  pages: ThreadPageHooks,
): ThreadConvergence {
  const { chatId, token, accessEnabled, adapter, buildScope, subscribeBroadcast, streamId } = params;
  const threadId = chatId ? adapter.asChatId(chatId) : null;
  const scope = threadId && buildScope(threadId);
  const messageTopic = threadId && adapter.topics.body(threadId, streamId || null);
  const [tracker] = useState(createSequenceTracker);

  const { runConvergence, recoverLostEvents, catchUpWithJoin } = useConvergenceRuns({
    adapter,
    buildScope,
    scope,
    tracker,
  });
  const route = useFrameRouter({ params, pages, threadId, tracker, runConvergence });
  const process = useStableCallback((frame: RealtimeFrame) => {
    if (frame.shownThreadId === threadId) {
      route(frame);
      return;
    }
    const { event, source, shownThreadId: frameThreadId } = frame;
    diagnosticsLog.realtime("stale_thread_frame", { event, source, threadId, frameThreadId });
  });
  const shouldBatch = useStableCallback(
    ({ event }: RealtimeFrame) => adapter.resolveIntent(event) === "message_added",
  );
  const batcherRef = useRef<FrameBatcher>(null);
  const hear = useCallback(
    (event: string, payload: unknown, source: RealtimeFrame["source"], shownThreadId: string) => {
      batcherRef.current ??= createFrameBatcher({ shouldBatch, process });
      batcherRef.current.enqueue({ event, payload, source, shownThreadId });
    },
    [shouldBatch, process],
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: what waits belongs to the thread before
  useEffect(() => () => batcherRef.current?.cancel(), [threadId]);

  const {
    pushEvent,
    isTopicReady,
    joinCount,
    deliveryGapCount = 0,
  } = adapter.useSubscribe({
    scope: scope || null,
    topic: messageTopic,
    enabled: Boolean(scope && token && accessEnabled),
    token,
    onMessage({ event, payload }) {
      if (threadId) hear(event, payload, "direct", threadId);
    },
  });

  useEffect(() => {
    if (!subscribeBroadcast || !threadId || !messageTopic) return;
    return subscribeBroadcast(({ topic, event, payload }) => {
      if (topic === messageTopic) hear(event, payload, "broadcast", threadId);
    });
  }, [subscribeBroadcast, threadId, messageTopic, hear]);

  const recover = useEffectEvent(() => {
    if (threadId) void recoverLostEvents(threadId).catch(() => {});
  });
  useEffect(() => {
    if (deliveryGapCount > 0) recover();
  }, [deliveryGapCount]);

  const joinedTopic = joinCount > 0 ? messageTopic : null;
  const catchUp = useEffectEvent(() => {
    if (scope) void catchUpWithJoin(scope).catch(() => {});
  });
  useEffect(() => {
    if (joinedTopic) catchUp();
  }, [joinedTopic]);

  useRejoinResync({
    joinCount,
    enabled: Boolean(scope),
    graceMs: REJOIN_GRACE_MS,
    forceInitialResync: isReturnFromBackground(),
    resync: () => threadId && runConvergence(threadId, "rejoin.resync"),
  });

  return { isTopicReady, joinCount, pushEvent, messageTopic, runConvergence };
}
