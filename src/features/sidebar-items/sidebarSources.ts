/*
 * Turns the team's streams, overview and rooms into the plain sources from which the sidebar items
 * are built. `streamSources` joins each stream with its overview row, and `overviewSources` does
 * the rest, bridges first because their dialogs borrow from them. Group chats, personal chats,
 * bridges and bridge dialogs go through `memoByRow`, so an unchanged row with unchanged inputs
 * gives the same object again. Streams, guest threads, system chats and rooms without a group chat
 * are built anew at each call.
 */
import type { TeamStream } from "@/entities/streams/chatLists";
import { showsLine, toPreviewMessage } from "@/entities/team-overview/messagePreview";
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
import type { BridgeThreadSource, ChatSource, GuestThreadSource, SidebarSource } from "./buildSidebarItems";
import type { SidebarRoom } from "./useTeamRooms";

export function streamSources(
  streams: readonly TeamStream[],
  overview: TeamOverviewSnapshot | undefined,
): SidebarSource[] {
  return streams.map(({ id, title, avatarUrl, notificationType }) => {
    // The overview may not have loaded or may lack the stream; then pins and state are simply left
    // out.
    const row = findRow(overview?.streams, id);
    const isMuted = notificationType === "mentions";
    return withoutAbsent({ id, title, avatarUrl, isMuted, pins: row?.pins, state: row?.state });
  });
}

/** Everything that the overview lists beside the streams. Sources are made anew with another `t`. */
export function overviewSources(overview: TeamOverviewSnapshot, rooms: readonly SidebarRoom[], t?: unknown) {
  // The dialogs take these very objects as a memo input, so both lists must come from one call.
  const bridges = bridgeSources(overview, t);
  return {
    bridges,
    bridgeThreads: bridgeThreadSources(overview, bridges, t),
    chats: chatSources(overview, rooms, t),
    guestThreads: guestThreadSources(overview),
  };
}

const memoSource = memoByRow<ChatSource>();
const memoPeers = memoByRow<(name: string) => string | null>();

/**
 * Some services list group chats a second time, with titles of their own. A chat that did not change keeps its source
 * until `t` changes.
 */
export function chatSources(
  { chats, users }: TeamOverviewSnapshot,
  rooms: readonly SidebarRoom[],
  t?: unknown,
): ChatSource[] {
  // The index is kept per `users` array. Its function is a memo input of the personal chats below,
  // so a new one at each call would renew all of them.
  const peerIdByName = memoPeers(users, [], () => peerIdByMemberName(users));
  const ofType = (type: string) => chats.filter((chat) => chat.type === type);
  // Keyed by the chat object itself. Rooms without a chat share the key undefined, which is never
  // looked up.
  const roomOfChat = new Map(rooms.map((room) => [findRow(chats, room.id), room]));

  return [
    ...ofType("GROUP_CHAT").map((chat) => {
      const room = roomOfChat.get(chat);
      // The title is the input, not the room, so a reloaded room list with equal titles renews
      // nothing.
      return memoSource(chat, [room?.title, t], () => groupSource(chat, room));
    }),
    ...rooms.flatMap((room) => {
      const chat = findRow(chats, room.id);
      // Group chats were already listed above with the title of their room, so listing the room
      // too would show the chat twice.
      return chat?.type === "GROUP_CHAT" ? [] : roomSource(room, chat);
    }),
    ...ofType("PERSONAL_CHAT").map((chat) =>
      memoSource(chat, [peerIdByName, t], () => ({
        ...chatFields(chat, USER_FALLBACK_NAME),
        isDirect: true,
        peerUserId: peerIdByName(chat.name),
      })),
    ),
    ...ofType("SYSTEM_CHAT").map((chat) => ({
      ...chatFields(chat, "Уведомления"),
      avatarUrl: null,
    })),
  ];
}

/**
 * The order of the spreads matters: a room title that is not empty replaces the chat's own name. A
 * direct chat falls back to the name for a person and also carries its peer.
 */
function groupSource(chat: OverviewChat, room: SidebarRoom | undefined): ChatSource {
  const isDirect = isDirectChat(chat);
  return {
    ...chatFields(chat, isDirect ? USER_FALLBACK_NAME : UNTITLED_TITLE),
    ...(room?.title && { title: room.title }),
    ...(isDirect && { isDirect, peerUserId: peerUserIdOf(chat) }),
  };
}

/**
 * `chat` is absent when the overview doesn't know the room; it then has no picture or pins and
 * does not count as muted.
 */
const roomSource = (room: SidebarRoom, chat: OverviewChat | undefined): ChatSource =>
  withoutAbsent({
    id: room.id,
    type: "GROUP_CHAT",
    title: room.title || translate(UNTITLED_TITLE),
    avatarUrl: chat?.avatarUrl,
    isMuted: alertsForMentionsOnly(chat),
    pins: chat?.pins,
  });

export const guestThreadSources = ({ guestThreads = [] }: TeamOverviewSnapshot): GuestThreadSource[] =>
  guestThreads.map((thread) =>
    withoutAbsent({
      id: thread.id,
      streamId: thread.streamId,
      title: thread.name || translate("Чат"),
      isMuted: alertsForMentionsOnly(thread),
      state: thread.state,
      previewFromServer: isLastMessageTold(thread),
    }),
  );

const memoBridge = memoByRow<SidebarSource>();

/** A bridge without a picture has that of its app. */
const bridgeSources = ({ bridges, apps }: TeamOverviewSnapshot, t?: unknown): SidebarSource[] =>
  bridges.map((bridge) =>
    memoBridge(bridge, [apps, t], () => {
      const { id, name, appId, pins, mutedUntil } = bridge;
      // `apps` is among the memo inputs because of this fallback: a new picture of the app has to
      // reach the bridge.
      const avatarUrl = bridge.avatarUrl ?? findRow(apps, appId)?.avatarUrl;
      return withoutAbsent({ id, title: name || translate("Мост"), avatarUrl, pins, mutedUntil });
    }),
  );

const memoBridgeThread = memoByRow<BridgeThreadSource>();

/** The dialogs that the viewer keeps among his chats. `bridges`: see `bridgeSources`. */
const bridgeThreadSources = (
  { bridgeThreads = [] }: TeamOverviewSnapshot,
  bridges: readonly SidebarSource[],
  t?: unknown,
): BridgeThreadSource[] =>
  bridgeThreads.map((thread) => {
    const { id, bridgeId, externalThreadId, pins, mutedUntil } = thread;
    const bridge = findRow(bridges, bridgeId);
    // `bridge` keeps its identity while it is unchanged, so a renamed bridge renews its own
    // dialogs and leaves those of others alone.
    return memoBridgeThread(thread, [bridge, t], () => ({
      id,
      bridgeId,
      externalThreadId,
      pins,
      mutedUntil,
      bridgeName: bridge?.title ?? null,
      title: thread.title ?? externalThreadId ?? translate("Диалог"),
      avatarUrl: thread.avatarUrl ?? bridge?.avatarUrl ?? null,
    }));
  });

/** Of some chats the service tells no last message, or one that shows no line. */
function isLastMessageTold({ lastMessage: message }: OverviewChat | OverviewGuestThread): true | undefined {
  // Null means that the chat has no message, which is an answer too. An absent message, or one
  // without a line, gives undefined, so that the field is left out rather than false.
  return message === null || (message && showsLine(toPreviewMessage(message))) ? true : undefined;
}

/** Personal chats name their peer by name only; null when two members share it. */
function peerIdByMemberName(users: readonly TeamMember[]): (name: string) => string | null {
  const keyOf = (name: string) => name.trim().toLowerCase();
  const ids = new Map<string, string | null>();
  for (const { name, uuid, id } of users) {
    const key = keyOf(name);
    const userId = uuid ?? id;
    // A blank name would otherwise match every chat without a name.
    if (!key) continue;
    const known = ids.get(key);
    // Null marks a shared name and differs from undefined, which is a name not seen yet. With ids
    // 1, 2, 1 under one name the entry goes 1, null, null, so a third member can't make it look
    // unique again. The same id twice does no harm.
    ids.set(key, known === undefined || known === userId ? userId : null);
  }
  // An unknown name and a shared one look alike to the caller: null.
  return (name) => ids.get(keyOf(name)) ?? null;
}

function chatFields(chat: OverviewChat, untitled: string) {
  return withoutAbsent({
    id: chat.id,
    type: chat.type,
    title: chat.name || translate(untitled),
    avatarUrl: chat.avatarUrl ?? null,
    isMuted: alertsForMentionsOnly(chat),
    pins: chat.pins,
    state: chat.state,
    previewFromServer: isLastMessageTold(chat),
  });
}

/**
 * Muted here means that the chat alerts for mentions only, not that it is silent.
 */
const alertsForMentionsOnly = (chat?: Pick<OverviewChat, "notifications">) =>
  chat?.notifications?.type === "MENTIONS";
