import { useMemo } from "react";
import type { ThreadMessage } from "@/entities/messages/records";
import { isDirectChat } from "@/entities/team-overview/peers";
import { useViewerUuid } from "@/entities/users/viewerStore";
import { useThreadCallbacks } from "@/features/conversation/threadCallbacks";
import {
  type AttachmentView,
  useThreadData,
  useThreadPermissions,
  useThreadStore,
} from "@/features/conversation/threadData";
import { useThreadAttachmentSummary } from "@/features/conversation/useThreadAttachmentSummary";
import type { RelationEntry } from "@/features/relations/relationEntry";
import { useRelationThreadOpeners } from "@/features/relations/useRelationThreadOpeners";
import { useMentionLabelResolver } from "@/features/text-input/useMentionLabelResolver";
import { useMentionSources } from "@/features/text-input/useMentionSources";
import { useSame } from "@/shared/lib/react/useSame";
import { useStableCallback } from "@/shared/lib/react/useStableCallback";
import { toRelationItems } from "@/widgets/composer/relationItems";
import { useMessageSurroundings } from "@/widgets/message/messageSurroundings";
import type { CitationTarget } from "@/widgets/message-text/markdownContext";
import type { ChannelLabel, MessageRendererProps } from "./rendererProps";
import { useDocumentNames } from "./useDocumentNames";
import { useMessageOffers } from "./useMessageOffers";

/**
 * What the conversation around it gives to each row of its timeline, or of those `listed`. Whoever asks for it isn't drawn
 * again for each message that comes.
 */
export function useThreadViewModel(
  onOpenPreview: MessageRendererProps["onOpenPreview"],
  listed?: readonly ThreadMessage[],
): MessageRendererProps {
  const { getState } = useThreadStore();
  const readMessage = (id: string) =>
    (listed ?? getState().messages.list).find((message) => message.id === id);
  const { onOpenDocument } = useThreadCallbacks();
  const { canViewDocuments } = useThreadPermissions();
  const { thread, relations, viewerId, findMessage } = useThreadData((data) => ({
    thread: data.about,
    relations: data.relations?.list ?? NO_RELATIONS,
    viewerId: data.messages.viewerId,
    findMessage: data.messages.window?.findMessage,
  }));
  const { documents } = useThreadAttachmentSummary();
  const names = useMentionNames(documents);
  const teamId = thread.teamId || null;

  // Or every row would be drawn anew.
  return useSame<MessageRendererProps>({
    threadId: String(thread.id),
    threadRef: useSame({
      id: thread.id,
      resource: thread.resource,
      teamId: thread.teamId,
      streamId: thread.streamId,
    }),
    ...names,
    documentNameMapsByOwner: useDocumentNames({
      teamId,
      threadId: String(thread.id),
      listed,
      documents,
      canViewDocuments,
    }),
    relations,
    channelMap: useMemo(() => channelLabels(relations), [relations]),
    currentUserId: viewerId,
    viewerUuid: useViewerUuid(),
    findMessage,

    offers: useMessageOffers(readMessage, names.mentionLookup),
    around: useMessageSurroundings({
      threadId: String(thread.id),
      viewerId,
      hidesBlockedAuthors: !isDirectChat(thread),
    }),
    onOpenPreview,
    onOpenDocument: useStableCallback(onOpenDocument),
    onOpenDocumentCitation: useCitationOpener(),
    ...useRelationThreadOpeners(relations),
  });
}

const NO_RELATIONS: readonly RelationEntry[] = [];

function useCitationOpener() {
  const { onOpenDocumentCitation } = useThreadCallbacks();
  const open = useStableCallback(({ blockId, ...target }: CitationTarget) =>
    onOpenDocumentCitation?.({ ...target, blockId: blockId ?? null }),
  );
  return onOpenDocumentCitation && open;
}

/** Who and what can be mentioned in the texts of the conversation. */
function useMentionNames(documents: readonly AttachmentView[]) {
  const { thread, people, relations, contacts } = useThreadData((data) => ({
    thread: data.about,
    people: data.people,
    relations: data.relations?.list,
    contacts: data.contacts?.list,
  }));
  const participants = people?.mentionParticipants ?? people?.participants;
  const threadDocuments = useMemo(() => documents.filter(({ name }) => name?.trim()), [documents]);
  const threadRelations = useMemo(() => toRelationItems(relations), [relations]);
  const sources = {
    teamId: thread.teamId,
    streamId: thread.streamId,
    isGuestThread: thread.isGuest,
    threadDocuments,
    threadContacts: contacts,
    threadRelations,
  };
  return {
    mentionResolver: useMentionSources({
      ...sources,
      threadParticipants: participants,
      teamParticipants: people?.availableParticipants,
    }).resolver,
    mentionLookup: useMentionLabelResolver({ ...sources, participants }),
  };
}

function channelLabels(relations: readonly RelationEntry[]): ReadonlyMap<string, ChannelLabel> {
  const labels = new Map<string, ChannelLabel>();
  for (const { channel, title } of relations) {
    if (!channel) continue;
    const id = String(channel.id);
    labels.set(id, { channelName: channel.name, threadTitle: labels.has(id) ? null : title });
  }
  return labels;
}
