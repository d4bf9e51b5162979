import type { ConversationRow } from "@/entities/conversations/applyNews";
import { attachmentPreviewLabel } from "@/entities/messages/preview";
import { systemPreviewLine } from "@/entities/messages/systemTexts";
import type { PinnedThread } from "@/entities/streams/pinned";
import type { StreamThreadItem, ThreadRowCall } from "@/entities/streams/threadRows";
import { threadUnread } from "@/entities/streams/unread";
import { teamMembersStore } from "@/entities/team-overview/membersStore";
import type { OverviewStream } from "@/entities/team-overview/records";
import { UNTITLED_TITLE } from "@/shared/lib/format/names";
import { translate } from "@/shared/lib/i18n/translate";
import { withoutAbsent } from "@/shared/lib/wire/fields";
import type { ThreadRowData } from "@/widgets/lists/ThreadRow";

interface ChatRowSources {
  threads: readonly StreamThreadItem[];
  pinned: readonly PinnedThread[];
  /** Null for the chats of every status. */
  statusId: string | null;
  stream: OverviewStream | undefined;
  rowOf(threadId: string): ConversationRow;
}

/** The pinned chats of a stream, then the others; in both, what was active last comes first. */
export function buildChatRows({ threads, pinned, statusId, stream, rowOf }: ChatRowSources): ThreadRowData[] {
  const loaded = new Set(threads.map(({ id }) => id));
  // A pinned chat may be too old for the pages that were loaded.
  const olderPinned = pinned.flatMap(({ id, thread }) => (thread && !loaded.has(id) ? thread : []));
  const pinnedIds = new Set(pinned.map(({ id }) => id));
  const notificationMode = stream?.notifications.type === "MENTIONS" ? "mentions" : "all";
  return [...threads, ...olderPinned]
    .filter(({ status }) => statusId === null || status?.id === statusId)
    .map(
      (thread): ThreadRowData => ({
        ...threadRow(thread),
        ...threadUnread(stream, thread, rowOf(thread.id)),
        isPinned: pinnedIds.has(thread.id),
        notificationMode,
      }),
    )
    .sort((a, b) => Number(b.isPinned) - Number(a.isPinned) || (b.lastTime ?? 0) - (a.lastTime ?? 0));
}

function threadRow({ id, title, lastMessage: last, updatedAt, createdAt, activeCall }: StreamThreadItem) {
  const author = last?.author?.userName || last?.author?.agentName || undefined;
  const line = systemPreviewLine(last?.type, last?.text, author);
  return withoutAbsent({
    id,
    title: title || translate(UNTITLED_TITLE),
    lastAuthor: author,
    lastMessage: line.text || (attachmentPreviewLabel(last?.attachments, last?.sticker) ?? undefined),
    lastMessageWithAuthor: line.withAuthor,
    lastTime: last?.createdAt ?? updatedAt ?? createdAt,
    callParticipants: activeCall ? callParticipants(activeCall) : undefined,
  });
}

/** Ids are unique only within a kind. */
function callParticipants({ users, agents, channels }: ThreadRowCall): ThreadRowData["callParticipants"] {
  const { getAvatarUrl } = teamMembersStore.getState();
  const participants = [
    ...users.map(({ id, name }) => ({ id: `user:${id}`, name, avatarUrl: getAvatarUrl(id) })),
    ...agents.map(({ id, name }) => ({ id: `agent:${id}`, name })),
    ...channels.map(({ id, name }) => ({ id: `channel:${id}`, name })),
  ];
  return participants.length > 0 ? participants : undefined;
}
