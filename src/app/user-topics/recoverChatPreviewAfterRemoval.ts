import type { QueryClient } from "@tanstack/react-query";
import { getThreadMessages } from "@/entities/messages/api";
import { threadMessagesCache } from "@/entities/messages/cache";
import { parseThreadMessage, type ThreadMessage } from "@/entities/messages/records";
import { sidebarActivityStore } from "@/entities/team-overview/activityStore";
import { teamOverviewCache } from "@/entities/team-overview/cache";
import { PREVIEW_RECOVERY_LIMIT } from "@/entities/team-overview/payloads";
import type { TeamOverviewSnapshot } from "@/entities/team-overview/records";
import { findRow } from "@/entities/team-overview/rows";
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
  threadMessagesCache.removeMessage(client, thread, messageId);

  const activity = sidebarActivityStore.getState();
  const shownIds = [activity.get(teamId, chatId)?.previewMessageId, lastMessageId(client, teamId, chatId)];
  teamOverviewCache.clearChatLastMessage(client, { teamId }, chatId, messageId);
  const isOtherShown = shownIds.some(Boolean) && !shownIds.includes(messageId);
  if (isOtherShown) return;
  // It also knows the time by which the chat stands in the list.
  if (shownIds[1] === messageId) teamOverviewCache.invalidate(client, { teamId }, { throttle: "long" });

  const known =
    cached.some(isRemoved) &&
    streamPreviewFromMessages(
      cached.filter((message) => !isRemoved(message)),
      0,
    );
  if (known) {
    activity.setPreview(teamId, chatId, known.text, known.ts);
    return;
  }
  const fetchedAt = Date.now();
  const rows = await getThreadMessages(
    teamId,
    chatId,
    { limit: PREVIEW_RECOVERY_LIMIT },
    { resource: "chat" },
  );
  const left = parseList(rows, (row) => parseThreadMessage(row, chatId)).filter((row) => !isRemoved(row));
  const latest = pickLatestPreviewMessage(left);
  const preview = latest
    ? { itemId: chatId, text: messagePreviewLine(latest), ts: latest.createdAt, messageId: latest.id }
    : { itemId: chatId, text: null, ts: 0 };
  // A message that came meanwhile stays.
  activity.syncPreviews(teamId, [preview], fetchedAt);
}

function lastMessageId(client: QueryClient, teamId: string, chatId: string): string | undefined {
  const key = teamOverviewCache.keys.snapshot({ teamId });
  return findRow(readQueryData<TeamOverviewSnapshot>(client, key)?.chats, chatId)?.last_message?.id;
}
