import { readerIdsFromWire } from "@/entities/chats/lastMessageReadersStore";
import type { TeamStream } from "@/entities/streams/chatLists";
import { isDirectChat, peerUserIdOf } from "@/entities/team-overview/peers";
import type {
  OverviewChat,
  OverviewGuestThread,
  OverviewId,
  TeamMember,
  TeamOverviewSnapshot,
} from "@/entities/team-overview/records";
import { UNTITLED_TITLE, USER_FALLBACK_NAME } from "@/shared/lib/format/names";
import { translate } from "@/shared/lib/i18n/translate";
import { withoutAbsent } from "@/shared/lib/wire/fields";
import { normalizeWireId } from "@/shared/lib/wire/wireId";
import type { ChatSource, GuestThreadSource, SourcePreview, StreamSource } from "./buildSidebarItems";
import { messagePreviewLine, pickLatestPreviewMessage, toPreviewMessage } from "./messagePreview";
import type { SidebarRoom } from "./useTeamRooms";

export function streamSources(
  streams: readonly TeamStream[],
  overview: TeamOverviewSnapshot | undefined,
): StreamSource[] {
  const rows = byId(overview?.streams ?? []);
  return streams.map(({ id, title, avatarUrl, unreadCount, notificationType, unreadThreads }) => {
    const row = rows.get(normalizeWireId(id));
    return withoutAbsent({
      id,
      title,
      avatarUrl,
      unreadCount,
      isMuted: notificationType === "mentions",
      unreadThreads,
      pins: row?.pins,
      state: row?.state,
      sourceActivityTs: row?.last_activity_at ?? undefined,
    });
  });
}

/** Some services list group chats a second time, with titles and counts of their own. */
export function chatSources(overview: TeamOverviewSnapshot, rooms: readonly SidebarRoom[]): ChatSource[] {
  const { chats, users } = overview;
  const roomById = byId(rooms);
  const peerIdByName = peerIdByMemberName(users);
  const ofType = (type: string) => chats.filter((chat) => chat.type === type);
  const groups = ofType("GROUP_CHAT");
  const groupIds = new Set(groups.map(({ id }) => normalizeWireId(id)));
  const chatById = byId(chats);

  return [
    ...groups.map((chat) => {
      const room = roomById.get(normalizeWireId(chat.id));
      const isDirect = isDirectChat(chat);
      const preview = chatSourcePreview(chat);
      return withoutAbsent({
        ...chatFields(chat, isDirect ? USER_FALLBACK_NAME : UNTITLED_TITLE),
        ...preview,
        ...(room?.title && { title: room.title }),
        ...(room && { unreadCount: room.unreadCount }),
        sourceActivityTs: preview.sourceActivityTs ?? room?.lastMessageDate,
        sourcePreview: preview.sourcePreview ?? room?.preview,
        ...(isDirect && { isDirect, peerUserId: peerUserIdOf(chat) }),
      });
    }),
    ...rooms
      .filter(({ id }) => !groupIds.has(normalizeWireId(id)))
      .map((room) => {
        const chat = chatById.get(normalizeWireId(room.id));
        return withoutAbsent({
          id: room.id,
          type: "GROUP_CHAT",
          title: room.title || translate(UNTITLED_TITLE),
          avatarUrl: chat?.avatar_url,
          unreadCount: room.unreadCount,
          isMuted: alertsForMentionsOnly(chat),
          pins: chat?.pins,
          sourceActivityTs: room.lastMessageDate,
          sourcePreview: room.preview,
        });
      }),
    ...ofType("PERSONAL_CHAT").map((chat) => ({
      ...chatFields(chat, USER_FALLBACK_NAME),
      ...chatSourcePreview(chat),
      isDirect: true,
      peerUserId: peerIdByName(chat.name),
    })),
    ...ofType("SYSTEM_CHAT").map((chat) => ({
      ...chatFields(chat, "Уведомления"),
      ...chatSourcePreview(chat),
      avatarUrl: null,
    })),
  ];
}

export function guestThreadSources({ guest_threads = [] }: TeamOverviewSnapshot): GuestThreadSource[] {
  return guest_threads.map((thread) => ({
    ...withoutAbsent({
      id: thread.id,
      streamId: thread.stream_id,
      title: thread.name || translate("Чат"),
      unreadCount: thread.unread_messages_count,
      isMuted: alertsForMentionsOnly(thread),
      state: thread.state,
    }),
    ...chatSourcePreview(thread),
  }));
}

function chatSourcePreview(chat: OverviewChat | OverviewGuestThread): SourcePreview {
  const message = chat.last_message;
  const shown = message && pickLatestPreviewMessage([toPreviewMessage(message)]);
  const sourceActivityTs =
    chat.last_activity_at ?? chat.last_message_date ?? message?.created_date ?? chat.created_date;
  return withoutAbsent({
    lastMessageReads: message?.reads && {
      messageId: message.id,
      authorId: normalizeWireId(message.author?.user_id),
      ts: message.created_date ?? 0,
      readerIds: readerIdsFromWire(message.reads),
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
    const userId = normalizeWireId(uuid ?? id);
    if (!key || !userId) continue;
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
    avatarUrl: chat.avatar_url ?? null,
    unreadCount: chat.unread_messages_count ?? 0,
    isMuted: alertsForMentionsOnly(chat),
    pins: chat.pins,
    state: chat.state,
  });
}

const alertsForMentionsOnly = (chat?: Pick<OverviewChat, "notifications">) =>
  chat?.notifications?.type === "MENTIONS";

const byId = <T extends { id: OverviewId }>(rows: readonly T[]) =>
  new Map(rows.map((row) => [normalizeWireId(row.id), row]));
