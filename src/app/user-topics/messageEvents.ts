import { personalChatsCache } from "@/entities/chats/cache";
import { useLastMessageReadersStore } from "@/entities/chats/lastMessageReadersStore";
import { type ChatMessage, readChatMessagePayload } from "@/entities/chats/records";
import { useThreadDraftsStore } from "@/entities/drafts/store";
import { threadMessagesCache } from "@/entities/message-pages/cache";
import { isDigitalUserActionMessage, stripCardBlocks } from "@/entities/messages/cardBlocks";
import {
  parseReadReceipts,
  parseUserThreadMessageAdded,
  type ThreadType,
  type UserThreadMessage,
} from "@/entities/messages/payloads";
import { mentionsAnyUser } from "@/entities/messages/text";
import { emitThreadUnreadSignal } from "@/entities/messages/unreadSignal";
import { streamCache } from "@/entities/streams/cache";
import { streamDeckCache } from "@/entities/streams/deckCache";
import { sidebarActivityStore } from "@/entities/team-overview/activityStore";
import { teamOverviewCache } from "@/entities/team-overview/cache";
import {
  PREVIEW_SILENT_MESSAGE_TYPES,
  readMentionedThreadId,
  readRemovedMessage,
} from "@/entities/team-overview/payloads";
import { threadDetailsCache } from "@/entities/threads/cache";
import { messagePreviewLine } from "@/features/sidebar-items/messagePreview";
import { teamUserTopic } from "@/shared/lib/addresses/topics";
import { asRecord } from "@/shared/lib/wire/fields";
import { asTeamId, toThreadId } from "@/shared/lib/wire/ids";
import { keepDraftUnlessSent } from "./draftEvents";
import { recoverChatPreviewAfterRemoval } from "./recoverChatPreviewAfterRemoval";
import { isViewer, report, reportUnreadable, type UserTopic } from "./userTopic";

interface MessageNews extends Omit<UserThreadMessage, "threadType"> {
  type: ThreadType | null;
  /** The same message, as the lists of chats know it. */
  listed: ChatMessage | null;
}

function readMessageNews(topic: UserTopic, event: string, payload: unknown): MessageNews | null {
  const added = parseUserThreadMessageAdded(payload);
  if (!added) {
    reportUnreadable(topic, event);
    return null;
  }
  const { threadType, ...news } = added;
  return {
    ...news,
    type: threadType ?? (topic.scope === "chats" ? "PERSONAL_CHAT" : null),
    listed: readChatMessagePayload(asRecord(payload)?.message),
  };
}

export function messageAdded(topic: UserTopic, payload: unknown): void {
  const news = readMessageNews(topic, "user_thread_message_added", payload);
  if (!news) return;
  const { client, teamId } = topic;
  const { threadId, type, mentionedUserIds, message } = news;
  if (!type) {
    const problem = "useChatsBadgeRealtime: user_thread_message_added без thread_type вне chats:user";
    report(problem, { teamId, topic: teamUserTopic() });
    return;
  }
  const isOwn = isViewer(topic, message.author.userId);
  if (isOwn) keepDraftUnlessSent(teamId, threadId, message.text);
  else emitThreadUnreadSignal(threadId, message.id);
  if (isDigitalUserActionMessage(message.type, message.text)) return;

  const writtenAt = message.writtenAt ?? Date.now();
  const isMentioned =
    mentionedUserIds.some((id) => isViewer(topic, id)) || mentionsAnyUser(message.text, topic.viewerIds);
  if (!isOwn && isMentioned) {
    sidebarActivityStore.getState().markMentioned(teamId, threadId, writtenAt);
    teamOverviewCache.invalidate(client, topic, { throttle: "long" });
  }
  if (type === "STREAM_THREAD") showInStreams(topic, news, writtenAt);
  else showInChat(topic, news, writtenAt);
}

function showInChat(topic: UserTopic, { threadId, message, listed }: MessageNews, writtenAt: number): void {
  setItemPreview(topic, threadId, message, writtenAt, { messageId: message.id });
  useLastMessageReadersStore.getState().setLastMessage(threadId, {
    messageId: message.id,
    authorId: message.author.userId,
    ts: writtenAt,
    readerIds: message.readerIds,
  });
  if (!listed) return;
  const added = {
    chatId: threadId,
    message: { ...listed, text: stripCardBlocks(listed.text) },
    updatedAt: writtenAt,
  };
  personalChatsCache.events.messageAdded(topic.client, topic.teamId, added, topic.viewerIds);
}

function showInStreams(topic: UserTopic, news: MessageNews, writtenAt: number): void {
  const { client, teamId } = topic;
  const { threadId, message } = news;
  const source = { messageId: message.id, threadId };
  const streamIds = PREVIEW_SILENT_MESSAGE_TYPES.has(message.type ?? "")
    ? null
    : previewTargetStreams(topic, news);
  if (streamIds) for (const id of streamIds) setItemPreview(topic, id, message, writtenAt, source);
  else streamCache.invalidateListPreviews(client, teamId);
  if (isGuestThread(topic, threadId)) setItemPreview(topic, threadId, message, writtenAt, source);
  showOnCards(topic, news, writtenAt);
}

function showOnCards(
  { client, teamId }: UserTopic,
  { threadId, streamId, message }: MessageNews,
  ts: number,
): void {
  const thread = { teamId, threadId };
  const type = message.type ?? "";
  const preview = previewLine(message);
  if (preview) streamDeckCache.showMessage(client, thread, { preview, ts });
  if (!preview || type === "thread_title_updated" || PREVIEW_SILENT_MESSAGE_TYPES.has(type)) {
    streamDeckCache.invalidateThread(client, thread);
  }
  // The chat may have no card yet.
  if (streamId) streamDeckCache.catchUp(client, { teamId, streamId }, ts);
}

/** Null when only the service knows which members see the message. */
function previewTargetStreams(
  { client, teamId }: UserTopic,
  { threadId, streamId, message }: MessageNews,
): Iterable<string> | null {
  const { scopeStreamId } = message;
  if (scopeStreamId) return [scopeStreamId];
  const details = threadDetailsCache.readDetails(client, { teamId, threadId });
  const streamIds = (details?.streams ?? []).map(({ id }) => id);
  if (scopeStreamId === undefined && streamIds.length > 1) return null;
  return new Set(streamId ? [...streamIds, streamId] : streamIds);
}

export function messageUpdated(topic: UserTopic, payload: unknown): void {
  const news = readMessageNews(topic, "user_thread_message_updated", payload);
  if (!news) return;
  const { threadId, type, message } = news;
  if (topic.scope === "streams")
    streamDeckCache.invalidateThread(topic.client, { teamId: topic.teamId, threadId });
  if ((type ?? "STREAM_THREAD") === "STREAM_THREAD" && !isGuestThread(topic, threadId)) {
    if (type) streamCache.invalidateListPreviews(topic.client, topic.teamId);
    return;
  }
  const line = previewLine(message);
  if (isDigitalUserActionMessage(message.type, message.text) || !line) return;
  const activity = sidebarActivityStore.getState();
  const shown = activity.get(topic.teamId, threadId);
  const ts = message.writtenAt ?? shown?.previewTs ?? shown?.lastActivity ?? Date.now();
  activity.setPreview(topic.teamId, threadId, line, ts, { messageId: message.id });
}

export function messageRemoved(topic: UserTopic, payload: unknown): void {
  const removed = readRemovedMessage(payload);
  if (!removed) {
    reportUnreadable(topic, "user_thread_message_removed");
    return;
  }
  const { client, teamId } = topic;
  const { threadId, messageId, streamId } = removed;
  const drafts = useThreadDraftsStore.getState();
  // The service refuses an answer to what is gone.
  if (drafts.getReplyDraft(teamId, threadId) === messageId) drafts.setReplyDraft(teamId, threadId, null);
  if (streamId && topic.scope === "streams") {
    streamCache.invalidateListPreviews(client, teamId);
    streamDeckCache.invalidateThread(client, { teamId, threadId });
    const thread = { teamId: asTeamId(teamId), threadId: toThreadId(threadId) };
    threadMessagesCache.removeMessage(client, thread, messageId);
    if (!isGuestThread(topic, threadId)) return;
    sidebarActivityStore.getState().clearPreview(teamId, threadId);
    teamOverviewCache.invalidate(client, topic);
    return;
  }
  personalChatsCache.events.messageDeleted(client, teamId, { chatId: threadId, messageId });
  useLastMessageReadersStore.getState().removeMessage(threadId, messageId);
  recoverChatPreviewAfterRemoval(client, teamId, threadId, messageId).catch(() => {
    const message = "useChatsBadgeRealtime: preview recovery after removal failed";
    report(message, { teamId, threadId }, "info");
  });
}

export function messagesRead(topic: UserTopic, payload: unknown): void {
  const receipts = parseReadReceipts(payload);
  if (!receipts) return;
  const { threadId, userId, messageIds } = receipts;
  useLastMessageReadersStore.getState().markRead(threadId, userId, messageIds);
  if (!isViewer(topic, userId)) return;
  // Perhaps on another device: the chat then opens here behind what was read there.
  const chatRead = { chatId: threadId, lastReadMessageId: messageIds.at(-1) };
  teamOverviewCache.applyChatPatch(topic.client, topic, chatRead);
}

export function mentioned({ teamId }: UserTopic, payload: unknown): void {
  const threadId = readMentionedThreadId(payload);
  const activity = sidebarActivityStore.getState();
  // The message itself came a moment ago and has been counted.
  const isMarked = threadId && (activity.get(teamId, threadId)?.mentionedAt ?? null) !== null;
  if (threadId && !isMarked) activity.markMentioned(teamId, threadId, Date.now());
}

const isGuestThread = (topic: UserTopic, threadId: string): boolean =>
  teamOverviewCache.readGuestThread(topic.client, topic, threadId) !== undefined;

const previewLine = ({ text, type, author, attachments, sticker }: UserThreadMessage["message"]): string =>
  messagePreviewLine(
    {
      text,
      type,
      authorName: author.userName,
      attachments,
      sticker,
      createdAt: null,
    },
    { withoutText: "" },
  );

function setItemPreview(
  { teamId }: UserTopic,
  itemId: string,
  message: UserThreadMessage["message"],
  ts: number,
  source: { messageId: string; threadId?: string },
): void {
  const activity = sidebarActivityStore.getState();
  const line = previewLine(message);
  if (line) activity.setPreview(teamId, itemId, line, ts, source);
  else activity.bump(teamId, itemId, ts);
}
