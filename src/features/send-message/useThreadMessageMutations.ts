import type { Dispatch, SetStateAction } from "react";
import type { ThreadMessage } from "@/entities/messages/records";
import type { ThreadAdapter } from "@/entities/messages/threadAdapter";
import type { PendingParamsRef } from "@/features/thread-messages/useThreadMessagePages";
import type { ThreadScope } from "@/shared/lib/addresses/threadPaths";
import type { SendParams } from "./sendParams";

type Id = string | number;

/** The conversation of one screen. */
export interface SendContext {
  teamId: string | null | undefined;
  threadId: Id | null | undefined;
  /** The stream of the thread, as the screen knows it. */
  optimisticStreamId?: Id | null;
  adapter: ThreadAdapter;
  buildScope: (threadId: Id | null | undefined) => ThreadScope | null;
  pendingParamsRef: PendingParamsRef;
}

/** The rows that the screen shows beside the cached ones. */
export interface SendBuffer {
  viewer: { name?: string | null; avatar_url?: string | null } | null;
  viewerId: string | null;
  viewerFallbackId: Id;
  realtimeMessages: ThreadMessage[];
  setRealtimeMessages: Dispatch<SetStateAction<ThreadMessage[]>>;
  realtimeMessagesRef: { readonly current: ThreadMessage[] };
  baseMessageMapRef: { readonly current: ReadonlyMap<string, ThreadMessage> };
  getNextOptimisticCreatedAt: (buffered: readonly ThreadMessage[]) => number;
  applyServerMessage: (message: ThreadMessage, pendingKey?: string | null) => void;
  removeRealtimeMessage: (messageId: string) => void;
  isPaginationInFlight: (threadId: Id) => boolean;
}

export interface ThreadMessageMutations {
  /** Null: accepted, and the message comes as an event. */
  sendMessage: (params: SendParams) => Promise<ThreadMessage | null>;
  retrySend: (clientId: string) => Promise<void>;
  cancelSend: (clientId: string) => void;
  updateMessage: (messageId: string, text: string) => Promise<void>;
  deleteMessage: (messageId: string) => Promise<void>;
  sending: boolean;
}

export function useThreadMessageMutations(
  _context: SendContext,
  _buffer: SendBuffer,
): ThreadMessageMutations {
  throw new Error("useThreadMessageMutations");
}
