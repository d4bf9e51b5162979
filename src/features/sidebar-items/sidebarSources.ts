import type { TeamStream } from "@/entities/streams/chatLists";
import { isDirectChat, peerUserIdOf } from "@/entities/team-overview/peers";
import type {
  OverviewChat,
  OverviewGuestThread,
  TeamMember,
  TeamOverviewSnapshot,
} from "@/entities/team-overview/records";
import { findRow } from "@/entities/team-overview/rows";
import { UNTITLED_TITLE, USER_FALLBACK_NAME } from "@/shared/lib/format/names";
import { translate } from "@/shared/lib/i18n/translate";
import { memoByRow } from "@/shared/lib/memoByRow";
import { withoutAbsent } from "@/shared/lib/wire/fields";
import type { ChatSource, GuestThreadSource, SourcePreview, StreamSource } from "./buildSidebarItems";
import { messagePreviewLine, pickLatestPreviewMessage, toPreviewMessage } from "./messagePreview";
import type { SidebarRoom } from "./useTeamRooms";

export function streamSources(
  streams: readonly TeamStream[],
  overview: TeamOverviewSnapshot | undefined,
): StreamSource[] {
  return streams.map(({ id, title, avatarUrl, unreadCount, notificationType, unreadThreads }) => {
    const row = findRow(overview?.streams, id);
    return withoutAbsent({
      id,
      title,
      avatarUrl,
      unreadCount,
      isMuted: notificationType === "mentions",
      unreadThreads,
      pins: row?.pins,
      state: row?.state,
      sourceActivityTs: row?.lastActivityAt ?? undefined,
    });
  });
}

const memoSource = memoByRow<ChatSource>();
const memoPeers = memoByRow<(name: string) => string | null>();

/**
 * Some services list group chats a second time, with titles and counts of their own. A chat that did not change keeps
 * its source until something in `wording` changes: the language and the names that its texts were made with.
 */
export function chatSources(
  { chats, users }: TeamOverviewSnapshot,
  rooms: readonly SidebarRoom[],
  wording: readonly unknown[] = [],
): ChatSource[] {
  const peerIdByName = memoPeers(users, [], () => peerIdByMemberName(users));
  const ofType = (type: string) => chats.filter((chat) => chat.type === type);
  const roomOfChat = new Map(rooms.map((room) => [findRow(chats, room.id), room]));

  return [
    ...ofType("GROUP_CHAT").map((chat) => {
      const room = roomOfChat.get(chat);
      return memoSource(chat, [room, ...wording], () => groupSource(chat, room));
    }),
    ...rooms.flatMap((room) => {
      const chat = findRow(chats, room.id);
      return chat?.type === "GROUP_CHAT" ? [] : roomSource(room, chat);
    }),
    ...ofType("PERSONAL_CHAT").map((chat) =>
      memoSource(chat, [peerIdByName, ...wording], () => ({
        ...chatFields(chat, USER_FALLBACK_NAME),
        ...chatSourcePreview(chat),
        isDirect: true,
        peerUserId: peerIdByName(chat.name),
      })),
    ),
    ...ofType("SYSTEM_CHAT").map((chat) => ({
      ...chatFields(chat, "Уведомления"),
      ...chatSourcePreview(chat),
      avatarUrl: null,
    })),
  ];
}

function groupSource(chat: OverviewChat, room: SidebarRoom | undefined): ChatSource {
  const isDirect = isDirectChat(chat);
  const preview = chatSourcePreview(chat);
  return withoutAbsent({
    ...chatFields(chat, isDirect ? USER_FALLBACK_NAME : UNTITLED_TITLE),
    ...preview,
    ...(room?.title && { title: room.title }),
    ...(room && { unreadCount: room.unreadCount }),
    sourceActivityTs: preview.sourceActivityTs ?? room?.activityTs,
    sourcePreview: preview.sourcePreview ?? room?.preview,
    ...(isDirect && { isDirect, peerUserId: peerUserIdOf(chat) }),
  });
}

function roomSource(room: SidebarRoom, chat: OverviewChat | undefined): ChatSource {
  return withoutAbsent({
    id: room.id,
    type: "GROUP_CHAT",
    title: room.title || translate(UNTITLED_TITLE),
    avatarUrl: chat?.avatarUrl,
    unreadCount: room.unreadCount,
    isMuted: alertsForMentionsOnly(chat),
    pins: chat?.pins,
    sourceActivityTs: room.activityTs,
    sourcePreview: room.preview,
  });
}

export function guestThreadSources({ guestThreads = [] }: TeamOverviewSnapshot): GuestThreadSource[] {
  return guestThreads.map((thread) => ({
    ...withoutAbsent({
      id: thread.id,
      streamId: thread.streamId,
      title: thread.name || translate("Чат"),
      unreadCount: thread.unreadCount,
      isMuted: alertsForMentionsOnly(thread),
      state: thread.state,
    }),
    ...chatSourcePreview(thread),
  }));
}

function chatSourcePreview(chat: OverviewChat | OverviewGuestThread): SourcePreview {
  const message = chat.lastMessage;
  const shown = message && pickLatestPreviewMessage([toPreviewMessage(message)]);
  const sourceActivityTs = chat.lastActivityAt ?? chat.lastMessageAt ?? message?.createdAt ?? chat.createdAt;
  return withoutAbsent({
    lastMessageReads: message?.readerIds && {
      messageId: message.id,
      authorId: message.author?.userId ?? null,
      ts: message.createdAt ?? 0,
      readerIds: message.readerIds,
    },
    sourcePreview: shown ? messagePreviewLine(shown) : undefined,
    sourceActivityTs: sourceActivityTs ?? undefined,
    previewFromServer: message === null || shown ? true : undefined,
  });
}

/** Personal chats name their peer by name only; null when two members share it. */
function peerIdByMemberName(users: readonly TeamMember[]): (name: string) => string | null {
  const keyOf = (name: string) => name.trim().toLowerCase();
  const ids = new Map<string, string | null>();
  for (const { name, uuid, id } of users) {
    const key = keyOf(name);
    const userId = uuid ?? id;
    if (!key) continue;
    const known = ids.get(key);
    ids.set(key, known === undefined || known === userId ? userId : null);
  }
  return (name) => ids.get(keyOf(name)) ?? null;
}

function chatFields(chat: OverviewChat, untitled: string) {
  return withoutAbsent({
    id: chat.id,
    type: chat.type,
    title: chat.name || translate(untitled),
    avatarUrl: chat.avatarUrl ?? null,
    unreadCount: chat.unreadCount ?? 0,
    isMuted: alertsForMentionsOnly(chat),
    pins: chat.pins,
    state: chat.state,
  });
}

const alertsForMentionsOnly = (chat?: Pick<OverviewChat, "notifications">) =>
  chat?.notifications?.type === "MENTIONS";
