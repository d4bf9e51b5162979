import { useMemo } from "react";
import { DEFAULT_THREAD_PERMISSIONS, type ThreadPermissions } from "@/entities/threads/permissions";
import type { ThreadStatus } from "@/entities/threads/records";
import {
  type AttachmentView,
  type ThreadMessageView,
  toThreadMessageViews,
} from "@/features/conversation/messageView";
import { useImposedPermissions } from "@/features/conversation/ThreadPermissionsProvider";
import type { ThreadCallbacks } from "@/features/conversation/threadCallbacks";
import type { ThreadLoadingValue } from "@/features/conversation/threadContexts";
import { type ThreadData, useThreadDataWithMessages } from "@/features/conversation/threadData";
import {
  type ThreadSummary,
  threadIdentityExtras,
  threadNumber,
  toThreadSummary,
} from "@/features/conversation/threadSummary";
import { useAreDrawable } from "@/widgets/message/laterParts";

/** What both kinds of screens tell in the same words. */
type SharedFields = Pick<
  ThreadData,
  | "participants"
  | "mentionParticipants"
  | "responsibleId"
  | "agents"
  | "availableAgents"
  | "apps"
  | "availableApps"
  | "relations"
  | "relationBridges"
  | "channels"
  | "contactsError"
  | "viewerId"
  | "isSendingMessage"
  | "isMessagesLoading"
  | "isContactsLoading"
  | "contacts"
  | "markMessagesRead"
  | "isTopicReady"
  | "statuses"
>;

type OptionalFields = Partial<
  Pick<
    ThreadData,
    | "availableParticipants"
    | "relationStreams"
    | "threadTags"
    | "threadFiles"
    | "threadMedia"
    | "linkAttachments"
  >
>;

/** A conversation that the page loads by its own means. */
export interface LegacyThreadProps
  extends ThreadCallbacks,
    Partial<SharedFields>,
    OptionalFields,
    Partial<ThreadPermissions> {
  thread?: ThreadSummary;
  messages?: ThreadMessageView[];
  canLoadMoreMessages?: boolean;
  isLoadingMoreMessages?: boolean;
  threadDocuments?: AttachmentView[];
  /** Without it the single permissions beside it count for nothing. */
  permissions?: Partial<ThreadPermissions>;
  scrollEngine?: string;
}

export interface ThreadSource
  extends SharedFields,
    OptionalFields,
    Omit<ThreadLoadingValue, "scrollEngine" | "agents" | "availableAgents" | "apps" | "availableApps"> {
  /** Null when the page brings everything itself. */
  data: ThreadData | null;
  thread: ThreadSummary;
  permissions: ThreadPermissions;
  messages: ThreadMessageView[];
  statusColorMap: ReadonlyMap<string, string>;
  canLoadMoreMessages: boolean;
  isLoadingMoreMessages: boolean;
  threadDocuments?: AttachmentView[];
}

const NOTHING: never[] = [];
const NO_THREAD: ThreadSummary = { id: 0, name: "" };

const QUIET = {
  contacts: NOTHING,
  statuses: NOTHING,
  contactsError: null,
  viewerId: null,
  isSendingMessage: false,
  isMessagesLoading: false,
  isContactsLoading: false,
  isTopicReady: false,
  markMessagesRead: async () => false,
};
const NOTHING_FAILED = {
  isLoadMoreMessagesError: false,
  loadMoreMessagesError: null,
  isInitialLoadError: false,
  initialLoadError: null,
  isRefetchError: false,
};

/** The conversation around the screen, in the same words whether a provider loaded it or the page did. */
export function useThreadSource(legacyProps: LegacyThreadProps | undefined): ThreadSource {
  const provided = useThreadDataWithMessages();
  const data = legacyProps ? null : provided;
  const permissions = useSourcePermissions(data, legacyProps);
  const thread = useSourceThread(data, legacyProps);

  const loaded = data?.messages;
  const views = useMemo(() => loaded && toThreadMessageViews(loaded), [loaded]);
  const areDrawable = useAreDrawable(views);
  const legacyStatuses = legacyProps?.statuses;
  const legacyColors = useMemo(() => statusColors(legacyStatuses ?? NOTHING), [legacyStatuses]);

  const source = data
    ? {
        ...data,
        isMessagesLoading: data.isDetailsLoading || data.isMessagesLoading || !areDrawable,
        canLoadMoreMessages: data.hasMoreMessages,
        messages: (areDrawable && views) || NOTHING,
      }
    : {
        ...QUIET,
        ...NOTHING_FAILED,
        statusColorMap: legacyColors,
        canLoadMoreMessages: false,
        isLoadingMoreMessages: false,
        messages: NOTHING,
        ...legacyProps,
      };
  return {
    ...source,
    data,
    thread,
    permissions,
    relations: permissions.canViewRelations ? source.relations : undefined,
    contacts: permissions.canViewContacts ? source.contacts : NOTHING,
  };
}

function useSourcePermissions(
  data: ThreadData | null,
  legacyProps: LegacyThreadProps | undefined,
): ThreadPermissions {
  const imposed = useImposedPermissions();
  return useMemo(() => {
    if (imposed) return imposed;
    if (data) return data.permissions;
    if (!legacyProps?.permissions) return DEFAULT_THREAD_PERMISSIONS;
    const flags = Object.keys(DEFAULT_THREAD_PERMISSIONS) as (keyof ThreadPermissions)[];
    const told = flags.map((flag) => [
      flag,
      legacyProps.permissions?.[flag] ?? legacyProps[flag] ?? DEFAULT_THREAD_PERMISSIONS[flag],
    ]);
    return Object.fromEntries(told) as ThreadPermissions;
  }, [imposed, data, legacyProps]);
}

function useSourceThread(data: ThreadData | null, legacyProps: LegacyThreadProps | undefined): ThreadSummary {
  const { resource, teamId, details, resolvedThread, resolvedStreamId: streamId } = data ?? {};
  const legacyThread = legacyProps?.thread ?? NO_THREAD;
  return useMemo(() => {
    if (!resource) return legacyThread;
    const place = { resource, teamId: teamId || undefined };
    if (resource === "bridge_dialog") return { ...place, id: details?.id ?? 0, name: details?.title ?? "" };
    if (!resolvedThread) {
      return {
        id: 0,
        name: "",
        avatarUrl: null,
        streamId,
        ...toThreadSummary(details, { streamId }),
        ...place,
      };
    }
    const { id, stream_id, title, status, deadline } = resolvedThread;
    return {
      ...place,
      id,
      streamId: streamId ?? stream_id,
      name: title,
      number: threadNumber(id),
      ...(status && { status: { name: status.name, color: status.color } }),
      deadline,
      type: details?.type,
      avatarUrl: details?.avatar_url ?? null,
      ...threadIdentityExtras(details),
    };
  }, [resource, teamId, details, resolvedThread, streamId, legacyThread]);
}

const statusColors = (statuses: readonly ThreadStatus[]): ReadonlyMap<string, string> =>
  new Map(statuses.flatMap(({ id, color }) => (color ? [[String(id), color] as const] : [])));
