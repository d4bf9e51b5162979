import { useQueryClient } from "@tanstack/react-query";
import { type ReactNode, useMemo } from "react";
import { isThreadOpen } from "@/entities/conversations/openThreads";
import { useConversationRow } from "@/entities/conversations/rows";
import { personalScope } from "@/entities/personal-chats/cache";
import {
  useArePersonalChatsCounted,
  usePersonalChatDetail,
  usePersonalDirectory,
} from "@/entities/personal-chats/queries";
import { PERSONAL_SPACE, personalConversationKey } from "@/entities/personal-chats/threadKey";
import { findRow } from "@/entities/team-overview/rows";
import { useViewerIn } from "@/entities/team-overview/viewerIn";
import { isPersonalChat } from "@/entities/threads/kinds";
import { RESTRICTED_THREAD_PERMISSIONS, type ThreadPermissions } from "@/entities/threads/permissions";
import type { ThreadDetails } from "@/entities/threads/records";
import { useThreadResourceTabs } from "@/features/conversation/sharedContent";
import {
  type ThreadData,
  ThreadDataScope,
  type ThreadParticipantsData,
} from "@/features/conversation/threadData";
import { toThreadSummary } from "@/features/conversation/threadSummary";
import { useShownMessages } from "@/features/conversation/useShownMessages";
import { useThreadMessagesQuery } from "@/features/conversation/useThreadMessagesQuery";
import type { MarkMessagesRead } from "@/features/thread-messages/markMessagesRead";
import { isFeatureEnabled } from "@/shared/config/build";
import { useSame } from "@/shared/lib/react/useSame";
import { useStableCallback } from "@/shared/lib/react/useStableCallback";
import { readAccessToken } from "@/shared/lib/storage/accessToken";
import { globalDmThreadAdapter } from "./adapter";
import "./personalDocuments";
import { changePersonalGroup, mergeGroupRoster } from "./changePersonalGroup";
import { PersonalFilesProvider } from "./PersonalFilesProvider";
import { usePersonalCallRoster } from "./personalCalls";
import { useGroupRequestStore } from "./requestStores";
import { tellPersonalUnread } from "./tellPersonal";
import { usePersonalThreadLifecycle } from "./usePersonalThreadLifecycle";

const PERMISSIONS: ThreadPermissions = {
  ...RESTRICTED_THREAD_PERMISSIONS,
  canSendMessages: true,
  canCall: true,
  canViewFiles: true,
  canViewMedia: true,
  canViewLinks: true,
  canViewParticipants: true,
  canEditParticipants: true,
  canViewDocuments: true,
  canEditDocuments: true,
};

const LACKS: ThreadData["lacks"] = new Set(["stickers", "serverDraft"]);

const doNothing = async () => {};

/** Loads a personal chat for everything below. */
export function PersonalThreadDataProvider({ chatId, children }: { chatId: string; children: ReactNode }) {
  return (
    <PersonalFilesProvider chatId={chatId}>
      <ThreadDataScope value={usePersonalThreadData(chatId)}>{children}</ThreadDataScope>
    </PersonalFilesProvider>
  );
}

/** Others may join a chat, but nobody is taken out of it. */
function usePeople(chatId: string, details: ThreadDetails | null): ThreadParticipantsData {
  const client = useQueryClient();
  const viewerId = useViewerIn(PERSONAL_SPACE);
  const { users: availableParticipants, index: directory } = usePersonalDirectory();
  const onChangeParticipants = useStableCallback(async (ids: string[]) => {
    if (details && isPersonalChat(details)) {
      const others = mergeGroupRoster({ currentIds: ids, selfId: viewerId });
      const people = others.flatMap((id) => directory.get(id) ?? findRow(details?.users, id) ?? []);
      useGroupRequestStore.getState().request({ people });
      return;
    }
    // The user has been told of a failure.
    const seen = details?.users.map(({ id }) => id) ?? [];
    await changePersonalGroup(client, chatId, { selfId: viewerId, seen, wanted: ids }).catch(() => {});
  });
  return useMemo(
    () => ({
      participants: details?.users.map((user) => ({
        ...user,
        avatarUrl: user.avatarUrl ?? directory.get(user.id)?.avatarUrl,
      })),
      availableParticipants,
      onChangeParticipants,
      onRemoveParticipant: doNothing,
      onChangeResponsible: doNothing,
    }),
    [details, directory, availableParticipants, onChangeParticipants],
  );
}

function usePersonalThreadData(chatId: string): ThreadData {
  const client = useQueryClient();
  const place = useSame({ ...personalScope(chatId), streamId: null, resource: "chat" } as const);
  const { teamId, threadId, resource } = place;
  const { data: details = null, error, isLoading, refetch } = usePersonalChatDetail(chatId);
  usePersonalCallRoster(chatId, usePersonalThreadLifecycle(chatId));

  const query = useThreadMessagesQuery(teamId, threadId, {
    resource,
    adapter: globalDmThreadAdapter,
    token: readAccessToken(),
  });
  const list = useShownMessages(query.rows, query.messages.viewerId);
  const markMessagesRead = useStableCallback(async (...read: Parameters<MarkMessagesRead>) => {
    const isDone = await query.act.markMessagesRead(...read);
    if (isThreadOpen(threadId)) tellPersonalUnread(client, chatId, { unread: 0 });
    return isDone;
  });

  const unread = useConversationRow(personalConversationKey(chatId), (row) => row.unread);
  const areCounted = useArePersonalChatsCounted();

  const people = usePeople(chatId, details);
  const content = useThreadResourceTabs({
    teamId,
    threadId,
    details,
    resource,
    isReady: details !== null,
    canViewDocuments: isFeatureEnabled("documents-ui"),
  });
  const summary = useMemo(() => toThreadSummary(place, details), [place, details]);
  const reload = useStableCallback(() => void refetch());

  return useSame<ThreadData>({
    place,
    about: useSame({
      ...summary,
      unreadCount: areCounted ? unread : null,
      details,
      isLoading,
      error,
      reload,
      isGuest: false,
      isDenied: false,
    }),
    permissions: PERMISSIONS,
    lacks: LACKS,
    messages: useSame({ ...query.messages, list }),
    act: useSame({ ...query.act, markMessagesRead }),
    people,
    content,
  });
}
