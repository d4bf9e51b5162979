import type { ThreadMessage } from "@/entities/messages/records";
import type { ThreadAdapter } from "@/entities/messages/threadAdapter";
import type { ThreadScope } from "@/shared/lib/addresses/threadPaths";
import type { PushEvent } from "@/shared/lib/realtime/topicEvents";
import type { BroadcastEvent } from "./realtimeBroadcast";
import type { ReactionBatcher } from "./useReactionBatcher";

type Id = string | number;

export interface ConvergenceOptions {
  /** A failed run reloads the thread; true unless said otherwise. */
  escalateOnFailure?: boolean;
  /** Older pages stay when the service can't tell all that was missed. */
  softTooFarBehind?: boolean;
  skipIf?: () => boolean;
}

export type RunConvergence = (threadId: Id, reason: string, options?: ConvergenceOptions) => Promise<void>;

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
  resolveNotificationType: () => string | null;
  resolveIsMuted?: () => boolean;
}

/** What the pages of the thread offer to its events. */
export interface ThreadPageHooks {
  applyServerMessage: (message: ThreadMessage) => void;
  routeThreadMessageUpdated: (message: ThreadMessage) => void;
  routeMessageUpdated: (message: ThreadMessage) => void;
  removeRealtimeMessage: (messageId: string) => void;
  hasMessageInCache: (threadId: Id, messageId: string) => boolean;
  scheduleInvalidate: (threadId: Id, reason: string) => void;
  ensureReactionBatcher: () => ReactionBatcher;
  lastReactionEventAtRef: { current: number };
  isPaginationInFlight: (threadId: Id) => boolean;
  safeInvalidate: (threadId: Id, reason: string, refetchType?: "all") => Promise<void> | undefined;
}

export interface ThreadConvergence {
  isTopicReady: boolean;
  joinCount: number;
  pushEvent: PushEvent;
  messageTopic: string | null;
  runConvergence: RunConvergence;
}

export function useThreadConvergence(
  _params: ThreadConvergenceParams,
  _pages: ThreadPageHooks,
): ThreadConvergence {
  return {
    isTopicReady: false,
    joinCount: 0,
    pushEvent: async (topic, event) => ({ topic, event, status: "not_ready" }),
    messageTopic: null,
    runConvergence: async () => {},
  };
}
