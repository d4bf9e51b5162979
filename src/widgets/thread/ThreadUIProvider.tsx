import { type ReactNode, useMemo } from "react";
import { isChatThread, isSystemChat } from "@/entities/threads/kinds";
import type { ThreadMessageView } from "@/features/conversation/messageView";
import type { ThreadCallbacks } from "@/features/conversation/threadCallbacks";
import { ThreadContexts } from "@/features/conversation/threadContexts";
import type { ThreadSummary } from "@/features/conversation/threadSummary";
import { useBroadcastState } from "@/features/conversation/useBroadcastState";
import { useResolvedThreadCallbacks } from "@/features/conversation/useResolvedThreadCallbacks";
import { useThreadContactEditor } from "@/features/conversation/useThreadContactEditor";
import { useThreadModals } from "@/features/conversation/useThreadModals";
import type { ConversationTarget } from "@/shared/lib/addresses/conversationActionPath";
import { formatDateTimeFull } from "@/shared/lib/format/dates";
import { useKeyedState } from "@/shared/lib/react/useKeyedState";
import { useStableCallback } from "@/shared/lib/react/useStableCallback";
import { toRelationItems } from "@/widgets/composer/relationItems";
import { useComposerController } from "@/widgets/composer/useComposerController";
import { resolveTimelineEngine } from "@/widgets/timeline/timelineEngine";
import { useHiddenRelations } from "./useHiddenRelations";
import { useLocalCopy } from "./useLocalCopy";
import { useMemberChanges } from "./useMemberChanges";
import { useThreadAttachmentSummary } from "./useThreadAttachmentSummary";
import { type LegacyThreadProps, useThreadSource } from "./useThreadSource";

interface ThreadUIProviderProps {
  /** For pages that load the conversation themselves; without it the provider above has it. */
  legacyProps?: LegacyThreadProps;
  callbacks?: ThreadCallbacks;
  children: ReactNode;
}

/** Runs one conversation on screen, and gives its parts all that they show and do. */
export function ThreadUIProvider({ legacyProps, callbacks, children }: ThreadUIProviderProps) {
  const source = useThreadSource(legacyProps);
  const { data, thread, permissions, statuses, relations, contacts } = source;
  const { id: threadId, teamId = "", streamId, resource = data?.resource } = thread;

  const [localMessages, setLocalMessages] = useLocalCopy(source.messages);
  const messages = source.messages.length > 0 ? source.messages : localMessages;

  const resolvedCallbacks = useResolvedThreadCallbacks({
    address: { teamId, threadId, streamId, resource },
    data,
    legacyProps,
    callbacks,
  });
  const modals = useThreadModals(threadId);
  const { openModal, closeModal } = modals;
  const contactEditor = useThreadContactEditor({ teamId, threadId, openModal, closeModal });
  const closeParticipants = useStableCallback(() => closeModal("participants"));
  const { localParticipants, setLocalParticipants, handleParticipantsApply, ...bots } = useMemberChanges(
    source,
    resolvedCallbacks,
    closeParticipants,
  );
  const broadcast = useBroadcastState({ teamId, threadId, relations });
  const attachments = useThreadAttachmentSummary(messages, source, permissions);
  const [pinnedPanelOpen, setPinnedPanelOpen] = useKeyedState(threadId, false);

  const threadRelations = useMemo(() => toRelationItems(relations), [relations]);
  const { handleSendSticker, ...composer } = useComposerController({
    ...broadcast,
    draftAddress: draftAddressOf(thread),
    teamId,
    threadId,
    streamId,
    resource,
    threadName: thread.name,
    isGuestThread: data?.isGuestThread ?? false,
    resolvedCallbacks,
    onFallbackSend: (message: ThreadMessageView) => setLocalMessages((now) => [...now, message]),
    messages,
    participants: source.participants,
    availableParticipants: source.availableParticipants,
    mentionParticipants: source.mentionParticipants,
    threadApps: source.apps,
    threadDocuments: data?.threadDocuments,
    threadContacts: contacts,
    threadRelations,
  });

  const preferredEngine = legacyProps?.scrollEngine;
  const scrollEngine = useMemo(() => resolveTimelineEngine(preferredEngine), [preferredEngine]);
  const canAddRelations = Boolean(
    data ??
      resolvedCallbacks.onAddRelation ??
      resolvedCallbacks.onCreateAndAddRelation ??
      resolvedCallbacks.onAddChannelRelation,
  );
  const canReplyMessages = callbacks?.canReplyMessages ?? data !== null;
  const hasDeadline = permissions.canViewDeadline && typeof thread.deadline === "number";

  return (
    <ThreadContexts
      info={{
        ...attachments,
        ...modals,
        ...useHiddenRelations(threadId, relations),
        thread,
        permissions,
        canReplyMessages,
        statuses,
        statusColorMap: source.statusColorMap,
        deadlineLabel: hasDeadline ? formatDateTimeFull(thread.deadline) : "",
        canEditStatus: permissions.canEditStatus,
        canManageRelations: permissions.canEditRelations && canAddRelations,
        relations,
        relationStreams: source.relationStreams,
        relationBridges: source.relationBridges,
        channels: source.channels,
      }}
      messages={{
        messages,
        sortedMessages: messages,
        localMessages,
        setLocalMessages,
        isMessagesLoading: source.isMessagesLoading,
        isSendingMessage: source.isSendingMessage,
        canLoadMoreMessages: source.canLoadMoreMessages,
        isLoadingMoreMessages: source.isLoadingMoreMessages,
        numericViewerId: source.viewerId,
        markMessagesRead: source.markMessagesRead,
        isTopicReady: source.isTopicReady,
      }}
      contacts={{
        ...contactEditor,
        contacts,
        isContactsLoading: source.isContactsLoading,
        contactsError: source.contactsError,
        participants: source.participants,
        availableParticipants: source.availableParticipants,
        mentionParticipants: source.mentionParticipants ?? source.participants,
        responsibleId: source.responsibleId,
        localParticipants,
        setLocalParticipants,
        handleParticipantsApply,
      }}
      composer={{
        ...composer,
        ...broadcast,
        pinnedPanelOpen,
        setPinnedPanelOpen,
        sendSticker: handleSendSticker,
      }}
      bots={bots}
      loading={{
        agents: source.agents,
        availableAgents: source.availableAgents,
        apps: source.apps,
        availableApps: source.availableApps,
        isLoadMoreMessagesError: source.isLoadMoreMessagesError,
        loadMoreMessagesError: source.loadMoreMessagesError,
        retryLoadMoreMessages: source.retryLoadMoreMessages,
        unreadWindow: source.unreadWindow,
        isInitialLoadError: source.isInitialLoadError,
        initialLoadError: source.initialLoadError,
        retryInitialLoad: source.retryInitialLoad,
        isRefetchError: source.isRefetchError,
        scrollEngine,
      }}
      callbacks={resolvedCallbacks}
    >
      {children}
    </ThreadContexts>
  );
}

function draftAddressOf(thread: ThreadSummary): ConversationTarget | null {
  if (isSystemChat(thread)) return null;
  if (isChatThread(thread)) return { kind: "chat", id: thread.id };
  return { kind: "thread", id: thread.id, streamId: thread.streamId ?? null };
}
