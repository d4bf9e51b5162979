import { createContext, type ReactNode, useContext, useMemo } from "react";
import type { Contact } from "@/entities/contacts/records";
import type { ThreadDocumentItem } from "@/entities/documents/queries";
import type { ThreadMessage } from "@/entities/messages/records";
import { hasStreamScope } from "@/entities/messages/scope";
import type { ThreadPermissions } from "@/entities/threads/permissions";
import type {
  ThreadDetails,
  ThreadMember,
  ThreadRelationRow,
  ThreadStatus,
} from "@/entities/threads/records";
import type { ThreadRelationsData } from "@/features/relations/relationEntry";
import type { SendParams } from "@/features/send-message/sendParams";
import type { MarkMessagesRead } from "@/features/thread-messages/useMarkMessagesRead";
import type { MessagesWindow } from "@/features/thread-messages/useThreadMessagePages";
import type { ThreadResource } from "@/shared/lib/addresses/threadPaths";
import { useSame } from "@/shared/lib/react/useSame";
import type { AttachmentView } from "./messageView";

type Id = string | number;

/** People, bots and agents in the lists of a conversation. */
export interface ThreadPerson {
  id: Id;
  name: string;
  avatar_url?: string | null;
}

/** The thread as header and details show it. */
export interface ResolvedThread {
  id: Id;
  /** 0 outside of streams. */
  stream_id: Id;
  title: string;
  deadline?: number;
  status?: ThreadStatus;
  created_date?: number;
  updated_date?: number;
  relation_threads?: ThreadRelationRow[];
  responsible_user?: ThreadMember;
  users?: ThreadMember[];
}

type Change<Args extends unknown[]> = (...args: Args) => Promise<void>;

export interface ThreadParticipantsData {
  participants?: ThreadPerson[];
  responsibleId?: Id | null;
  availableParticipants: ThreadPerson[];
  agents?: ThreadPerson[];
  availableAgents?: ThreadPerson[];
  apps?: ThreadPerson[];
  availableApps?: ThreadPerson[];
  /** Failures reach the caller with the sentence to show. */
  onRemoveParticipant: Change<[userId: Id]>;
  onChangeParticipants: Change<[userIds: Id[]]>;
  onChangeResponsible: Change<[userId: Id | null]>;
  onChangeAgents?: Change<[agentIds: Id[]]>;
  onRemoveAgent?: Change<[agentId: Id]>;
  onChangeApps?: Change<[appIds: string[]]>;
  onRemoveApp?: Change<[appId: Id]>;
}

export interface ThreadSharedContent {
  threadDocuments: ThreadDocumentItem[];
  threadTags: string[];
  threadFiles: AttachmentView[];
  threadMedia: AttachmentView[];
  linkAttachments: AttachmentView[];
}

export interface ThreadMessagesData {
  messages: ThreadMessage[];
  /** The viewer, as the authors of these messages are named. */
  viewerId: string | null;
  markMessagesRead: MarkMessagesRead;
  isTopicReady: boolean;
  isMessagesLoading: boolean;
  hasMoreMessages: boolean;
  /** Missing where the history ends. */
  loadMoreMessages?: () => Promise<unknown>;
  isLoadingMoreMessages: boolean;
  isLoadMoreMessagesError: boolean;
  loadMoreMessagesError: unknown;
  retryLoadMoreMessages?: () => Promise<unknown>;
  /** Missing where a conversation always opens at its end. */
  unreadWindow?: MessagesWindow;
  isInitialLoadError: boolean;
  initialLoadError: unknown;
  retryInitialLoad?: () => Promise<unknown>;
  isRefetchError: boolean;

  /** Null: accepted, and the message comes as an event. */
  sendMessage: (params: SendParams) => Promise<ThreadMessage | null>;
  updateMessage: (messageId: string, text: string) => Promise<unknown>;
  deleteMessage: (messageId: string) => Promise<unknown>;
  isSendingMessage: boolean;
  /** Never fails: the message's row says what went wrong. */
  retrySendMessage: (clientId: string) => Promise<void>;
  cancelSendMessage: (clientId: string) => void;
}

/** All that the screen of one conversation knows, whatever kind it is and wherever it comes from. */
export interface ThreadData
  extends ThreadMessagesData,
    ThreadParticipantsData,
    ThreadRelationsData,
    ThreadSharedContent {
  /** Empty in the personal space. */
  teamId: string;
  resource: ThreadResource;

  details: ThreadDetails | null;
  isDetailsLoading: boolean;
  detailsError: unknown;
  refetchDetails: () => void;
  isDetailsFetching: boolean;

  accessDenied: boolean;
  /** Let into this chat alone, not into its stream. */
  isGuestThread: boolean;
  resolvedStreamId?: Id | null;

  resolvedThread: ResolvedThread | null;
  statuses: ThreadStatus[];
  /** By the status id as text. */
  statusColorMap: ReadonlyMap<string, string>;

  contacts: Contact[];
  isContactsLoading: boolean;
  contactsError: unknown;
  onRetryContacts: () => void;

  permissions: ThreadPermissions;
  /** Who can be mentioned, where that isn't the same as who takes part. */
  mentionParticipants?: ThreadPerson[];
}

/** What a message that comes or goes leaves as it is. */
export interface SteadyThreadData extends Omit<ThreadData, "messages" | "isSendingMessage"> {
  /** Some of the messages were written for one stream alone. */
  hasScopedMessages: boolean;
}

const ThreadDataContext = createContext<ThreadData | null>(null);
const SteadyDataContext = createContext<SteadyThreadData | null>(null);

/** Gives a loaded conversation to everything below. */
export function ThreadDataScope({ value, children }: { value: ThreadData; children: ReactNode }) {
  const { messages, isSendingMessage: _isSending, ...rest } = value;
  const hasScopedMessages = useMemo(() => hasStreamScope(messages), [messages]);
  const steady = useSame<SteadyThreadData>({ ...rest, hasScopedMessages });
  return (
    <ThreadDataContext value={value}>
      <SteadyDataContext value={steady}>{children}</SteadyDataContext>
    </ThreadDataContext>
  );
}

/** Who reads this is drawn again with every message. */
export const useThreadDataWithMessages = (): ThreadData | null => useContext(ThreadDataContext);

export const useOptionalThreadData = (): SteadyThreadData | null => useContext(SteadyDataContext);

export function useThreadData(): SteadyThreadData {
  const data = useOptionalThreadData();
  if (!data) throw new Error("useThreadData must be used within ThreadDataProvider");
  return data;
}
