import type { QueryClient } from "@tanstack/react-query";
import { lastMessageReadersOf, useLastMessageReadersStore } from "@/entities/chats/lastMessageReadersStore";
import { threadMessagesCache } from "@/entities/message-pages/cache";
import { getThreadMessages } from "@/entities/messages/api";
import { isMessageGone } from "@/entities/messages/goneMessages";
import { parseThreadMessage, type ThreadMessage } from "@/entities/messages/records";
import { previewTsOf, sidebarActivityStore } from "@/entities/team-overview/activityStore";
import { teamOverviewCache } from "@/entities/team-overview/cache";
import { PREVIEW_RECOVERY_LIMIT } from "@/entities/team-overview/payloads";
import type { TeamOverviewSnapshot } from "@/entities/team-overview/records";
import { findRow } from "@/entities/team-overview/rows";
import { useViewerStore } from "@/entities/users/viewerStore";
import {
  messagePreviewLine,
  pickLatestPreviewMessage,
  streamPreviewFromMessages,
} from "@/features/sidebar-items/messagePreview";
import { readQueryData } from "@/shared/lib/query/cacheAccess";
import { parseList } from "@/shared/lib/wire/fields";
import { asTeamId, toThreadId } from "@/shared/lib/wire/ids";

/** A message was taken out of a chat: its row shows the one before, if it was the last. */
export async function recoverChatPreviewAfterRemoval(
  client: QueryClient,
  teamId: string,
  chatId: string,
  messageId: string,
): Promise<void> {
  const isRemoved = ({ id, serverId }: ThreadMessage) => id === messageId || serverId === messageId;
  const thread = { teamId: asTeamId(teamId), threadId: toThreadId(chatId) };
  const cached = threadMessagesCache.getThreadMessagesData(client, thread)?.pages.flat() ?? [];
  const wasGone = isMessageGone(messageId);
  threadMessagesCache.removeMessage(client, thread, messageId);

  const activity = sidebarActivityStore.getState();
  const listed = readListedMessage(client, teamId, chatId);
  const entry = activity.get(teamId, chatId);
  const shownAt = Math.max(previewTsOf(entry), listed?.createdAt ?? 0);
  const wasShown = listed?.id === messageId || entry?.previewMessageId === messageId;
  if (wasShown) {
    teamOverviewCache.applyEvent(client, { teamId }, () =>
      teamOverviewCache.clearChatLastMessage(client, { teamId }, chatId, messageId),
    );
    // The overview also knows the time by which the chat stands in the list, and who has read the one before.
    teamOverviewCache.invalidate(client, { teamId }, { throttle: "long" });
  }

  const removed = cached.find(isRemoved);
  // The messages of a closed chat may end before the one that its row shows.
  if (removed && removed.createdAt < shownAt && entry?.previewMessageId !== messageId) return;
  // The open chat may have heard of it first.
  const known =
    (removed || (wasShown && wasGone)) &&
    streamPreviewFromMessages(
      cached.filter((message) => message !== removed),
      0,
    );
  if (known) {
    activity.setPreview(teamId, chatId, known.text, known.ts);
    useLastMessageReadersStore.getState().setLastMessage(chatId, lastMessageReadersOf(known.message));
    return;
  }

  const viewerId = readViewerId();
  const rows = await getThreadMessages(
    teamId,
    chatId,
    { limit: PREVIEW_RECOVERY_LIMIT },
    { resource: "chat" },
  );
  const isOvertaken = previewTsOf(activity.get(teamId, chatId)) > shownAt;
  if (isOvertaken || readViewerId() !== viewerId) return;
  const left = parseList(rows, (row) => parseThreadMessage(row, chatId)).filter((row) => !isRemoved(row));
  const latest = pickLatestPreviewMessage(left);
  if (latest) activity.setPreview(teamId, chatId, messagePreviewLine(latest), latest.createdAt);
  else activity.clearPreview(teamId, chatId);
}

const readViewerId = () => useViewerStore.getState().viewer?.id;

function readListedMessage(client: QueryClient, teamId: string, chatId: string) {
  const key = teamOverviewCache.keys.snapshot({ teamId });
  return findRow(readQueryData<TeamOverviewSnapshot>(client, key)?.chats, chatId)?.lastMessage;
}
