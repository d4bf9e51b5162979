import type { Query } from "@tanstack/react-query";
import type { Dispatch, SetStateAction } from "react";
import type { ThreadMessagePages } from "@/entities/messages/pages";
import type { ThreadMessage } from "@/entities/messages/records";
import type { ThreadAdapter } from "@/entities/messages/threadAdapter";
import type { ThreadScope } from "@/shared/lib/addresses/threadPaths";

type Id = string | number;

/** What the messages that are being sent from one screen were sent with, by client id. */
export type PendingParamsRef = { current: Map<string, unknown> };

export interface ThreadPagesInputs {
  teamId: string | null | undefined;
  threadId: Id | null | undefined;
  accessEnabled: boolean;
  pendingParamsRef: PendingParamsRef;
  adapter: ThreadAdapter;
  buildScope: (threadId: Id | null | undefined) => ThreadScope | null;
}

export interface ThreadPagesOptions {
  viewerId: string | null;
  /** The newest message of the viewer that the other side has read, where somebody knows it. */
  readOutboxMaxId?: string | null;
  /** Reads of single messages count for nothing then. */
  readStatusByOutboxOnly?: boolean;
  /** What is shown until the thread's own messages are there. */
  buildPlaceholder?: (previous: ThreadMessagePages | undefined) => ThreadMessagePages | undefined;
  shouldRefetchOnFocus: (query: Pick<Query, "state">) => boolean;
  shouldRefetchOnReconnect: (query: Pick<Query, "state">) => boolean;
  setPaginationInFlight: (threadId: Id, isOn: boolean) => void;
  isPaginationInFlight: (threadId: Id) => boolean;
  /** Used while no thread is shown. */
  disabledQueryKey: readonly string[];
}

/** For messages that lie apart from the newest ones. What is missing, the service doesn't offer. */
export interface MessagesWindow {
  hasNewer: boolean;
  isLoadingNewer: boolean;
  loadNewer?: () => Promise<void>;
  /** False: nothing was opened. */
  openAtUnread?: (cursor: string) => Promise<boolean>;
  openAround?: (messageId: string) => Promise<boolean>;
  findOnlyIds?: (only: "unread_mentions" | "unread_reactions") => Promise<string[]>;
  jumpToLatest: () => void;
}

export interface ThreadPages {
  messages: ThreadMessage[];
  viewerId: string | null;
  isLoading: boolean;
  hasMore: boolean;
  /** Missing where the history ends. */
  loadMore?: () => Promise<void>;
  isLoadingMore: boolean;
  isLoadMoreError: boolean;
  loadMoreError: unknown;
  retryLoadMore?: () => Promise<void>;
  unreadWindow: MessagesWindow;
  isInitialLoadError: boolean;
  initialLoadError: unknown;
  retryInitialLoad: () => Promise<void>;
  isRefetchError: boolean;

  /** Rows that the cache does not hold: those being sent from here, and news that wait for it. */
  realtimeMessages: ThreadMessage[];
  setRealtimeMessages: Dispatch<SetStateAction<ThreadMessage[]>>;
  realtimeMessagesRef: { readonly current: ThreadMessage[] };
  /** The cached rows by id. */
  baseMessageMapRef: { readonly current: ReadonlyMap<string, ThreadMessage> };
  /** `pendingKey`: the id or client id of the row that the message confirms. */
  applyServerMessage: (message: ThreadMessage, pendingKey?: string | null) => void;
  removeRealtimeMessage: (messageId: string) => void;
  routeThreadMessageUpdated: (message: ThreadMessage) => void;
  routeMessageUpdated: (message: ThreadMessage) => void;
  hasMessageInCache: (threadId: Id, messageId: string | null | undefined) => boolean;
  scheduleInvalidate: (threadId: Id, reason: string) => void;
  getNextOptimisticCreatedAt: (buffered: readonly ThreadMessage[]) => number;
}

export function useThreadMessagePages(_inputs: ThreadPagesInputs, _options: ThreadPagesOptions): ThreadPages {
  throw new Error("useThreadMessagePages");
}
