import { useQueryClient } from "@tanstack/react-query";
import type { ReactNode } from "react";
import { AttachmentSourceProvider } from "@/entities/attachments/sourceOverride";
import { useChannelCallStore } from "@/entities/calls/channelCalls";
import { channelsCache } from "@/entities/channels/cache";
import { formatCallerId } from "@/entities/channels/calls";
import { channelDialogKey } from "@/entities/channels/dialogKey";
import { parseChannelEvent } from "@/entities/channels/events";
import { useChannelThreadQuery } from "@/entities/channels/queries";
import { useChannelTopic } from "@/entities/channels/realtime";
import { type Channel, channelAuthorId } from "@/entities/channels/records";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { RESTRICTED_THREAD_PERMISSIONS, type ThreadPermissions } from "@/entities/threads/permissions";
import { type ThreadData, ThreadDataScope } from "@/features/conversation/threadData";
import { useShownMessages } from "@/features/conversation/useShownMessages";
import { useThreadMessagesQuery } from "@/features/conversation/useThreadMessagesQuery";
import { threadMessagesTopicFor, threadTopicFor } from "@/shared/lib/addresses/topics";
import { isAccessLostError } from "@/shared/lib/query/errorPolicy";
import { useSame } from "@/shared/lib/react/useSame";
import { useStableCallback } from "@/shared/lib/react/useStableCallback";
import { useTeamSocketTopic } from "@/shared/lib/realtime/useTeamSocketTopic";
import { useTeamTokenQuery } from "@/shared/lib/session/useTeamTokenQuery";
import { channelDialogOf } from "./channelAdapter";
import { useSipCallSync } from "./useSipCallSync";

const PERMISSIONS: ThreadPermissions = {
  ...RESTRICTED_THREAD_PERMISSIONS,
  canSendMessages: true,
  canCall: true,
};
const CALL_ONLY: ThreadPermissions = { ...PERMISSIONS, canSendMessages: false };

/** Whoever is outside knows nobody here, and the service keeps what went out as it is. */
const LACKS: ThreadData["lacks"] = new Set([
  "mentions",
  "serverDraft",
  "typing",
  "stickers",
  "recordings",
  "forwarding",
  "editing",
  "deleting",
]);

interface ChannelDialogProps {
  channel: Channel;
  chatId: string;
  children: ReactNode;
}

/** Loads a chat of a channel for everything below, as a conversation like the others. */
export function ChannelDialogDataProvider({ channel, chatId, children }: ChannelDialogProps) {
  const teamId = useActiveWorkspaceId() ?? "";
  const { id: channelId, name: channelName } = channel;
  const threadId = channelDialogKey(channelId, chatId);
  const place = useSame({ teamId, threadId, streamId: null, resource: "bridge_dialog" } as const);
  const { adapter, files } = channelDialogOf(teamId, channelId, chatId);
  const { data: chat, error, isLoading, refetch } = useChannelThreadQuery(teamId, channelId, chatId);
  const call = useChannelCallStore(({ byThread }) => byThread[`${channelId}:${chatId.toLowerCase()}`]);
  const callThreadId = chat?.linkedThreadId ?? call?.linkedThreadId ?? null;
  // Whoever calls for the first time has a chat only afterwards.
  const isStranger = call !== undefined && isAccessLostError(error);
  const name = chat?.title ?? (isStranger ? formatCallerId(chatId) : "");

  const query = useThreadMessagesQuery(teamId, threadId, {
    enabled: !isStranger,
    adapter,
    resource: place.resource,
    speakerId: channelAuthorId(channelId),
  });
  const list = useShownMessages(query.rows, query.messages.viewerId);
  useSipCallSync({ teamId, callThreadId, contact: { id: chatId, name }, isRunning: call !== undefined });
  useLinkedThread(teamId, channelId, callThreadId, query.act.catchUp);
  useChatChanges(teamId, channelId);

  const reload = useStableCallback(() => void refetch());
  const data = useSame<ThreadData>({
    place,
    about: useSame({
      id: threadId,
      teamId,
      resource: place.resource,
      name,
      streamTitle: channelName,
      callThreadId,
      details: null,
      isLoading,
      error: isStranger ? null : error,
      reload,
      isGuest: false,
      isDenied: false,
      // Channels keep no account of what the members of the workspace have read.
      unreadCount: 0,
    }),
    permissions: isStranger ? CALL_ONLY : PERMISSIONS,
    lacks: LACKS,
    messages: useSame({ ...query.messages, list }),
    act: query.act,
  });
  return (
    <AttachmentSourceProvider value={files}>
      <ThreadDataScope value={data}>{children}</ThreadDataScope>
    </AttachmentSourceProvider>
  );
}

/** The chat's name, and the thread in which its calls are answered. */
function useChatChanges(teamId: string, channelId: string): void {
  const client = useQueryClient();
  useChannelTopic({
    teamId,
    channelId,
    onMessage({ event, payload }) {
      const isChange = parseChannelEvent(channelId, event, payload)?.kind === "chat";
      if (isChange) channelsCache.refetchChannelSoon(client, teamId, channelId);
    },
  });
}

const NEWS =
  /^(?:(?:thread_)?updated|call_(?:started|ended|(?:user|agent|channel)_(?:joined|left))|thread_message_(?:added|updated|removed)|message_(?:created|updated|deleted))$/;

/** What happens in the thread that answers for the chat may have changed the chat too. */
function useLinkedThread(
  teamId: string,
  channelId: string,
  threadId: string | null,
  catchUp: () => Promise<void>,
): void {
  const client = useQueryClient();
  const token = useTeamTokenQuery(teamId || undefined).data;
  const onMessage = ({ event }: { event: string }) => {
    if (!NEWS.test(event)) return;
    channelsCache.refetchChannelSoon(client, teamId, channelId);
    void catchUp();
  };
  const options = { teamId, token, enabled: threadId !== null, onMessage };
  useTeamSocketTopic({ ...options, topic: threadId && threadTopicFor("thread", threadId, null) });
  useTeamSocketTopic({ ...options, topic: threadId && threadMessagesTopicFor("thread", threadId, null) });
}
