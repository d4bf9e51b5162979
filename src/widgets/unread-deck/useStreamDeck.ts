/*
 * Builds the deck of one stream from several sources: a query for the chats active last, the
 * unread chats named by the overview, and the stores of conversation rows and calls. The query
 * fixes only ids and titles, while text, time and unread count come from the rows, so the cards
 * follow new messages without another request. The list of chats is settled first, then rows and
 * calls are read in its order, and buildDeck sorts the faces.
 */
import { hashKey, type InfiniteData, useQuery, useQueryClient } from "@tanstack/react-query";
import { useCallback, useEffect, useMemo, useRef, useState, useSyncExternalStore } from "react";
import { callPresence } from "@/entities/calls/presence";
import { callKey, useCallStore } from "@/entities/calls/store";
import type { ConversationRow } from "@/entities/conversations/applyNews";
import { conversationKey } from "@/entities/conversations/key";
import { useSomeConversationRows } from "@/entities/conversations/rows";
import { getStreamThreadsForTeam } from "@/entities/streams/api";
import { boardThreadsCache } from "@/entities/streams/boardThreadsCache";
import { type StreamKey, streamCache } from "@/entities/streams/cache";
import { type DeckChat, streamDeckCache } from "@/entities/streams/deckCache";
import type { StreamThreadsPage } from "@/entities/streams/threadRows";
import { useTeamOverviewSelect } from "@/entities/team-overview/queries";
import type { OverviewUnreadThread, TeamOverviewSnapshot } from "@/entities/team-overview/records";
import { findRow } from "@/entities/team-overview/rows";
import { useViewerIn } from "@/entities/team-overview/viewerIn";
import type { SidebarItem } from "@/features/sidebar-items/items";
import { lastMessageOfRow, tellListed } from "@/features/sidebar-items/lastMessage";
import { translate } from "@/shared/lib/i18n/translate";
import { readQueryData } from "@/shared/lib/query/cacheAccess";
import { useSameSelection } from "@/shared/lib/react/useSame";
import { buildDeck, type Deck, type DeckFace } from "./deckModel";

const CHATS_TO_LOAD = 10;
/**
 * One constant array, so an unloaded deck doesn't look changed at every render.
 */
const NO_CHATS: DeckChat[] = [];

/** The chats of a stream that were active last, and all that are unread. Nothing is loaded for a row far away. */
export function useStreamDeck(
  teamId: string | null,
  { id, activityTs }: SidebarItem,
  openChatId: string | null,
  isNear: boolean,
): Deck {
  const client = useQueryClient();
  const { data: loaded } = useQuery({
    queryKey: streamCache.keys.deckTop({ teamId: teamId ?? "", streamId: id }),
    async queryFn({ signal }) {
      // Taken before the request goes out, so it tells how old the answer may be.
      const askedAt = Date.now();
      const order = { sort_field: "last_message_date", sort_type: "DESC" } as const;
      const page = { limit: CHATS_TO_LOAD, signal };
      const { data } = await getStreamThreadsForTeam(teamId ?? "", id, { ...order, ...page });
      for (const thread of data.threads) {
        const { lastMessage: message, updatedAt, createdAt } = thread;
        // The last message decides; without a usable time there, the chat's update, then its
        // creation, then 0.
        const wasActiveAt = message?.createdAt || (updatedAt ?? createdAt ?? 0);
        const key = conversationKey(teamId ?? "", thread.id);
        tellListed(key, message && lastMessageOfRow(message), { askedAt, wasActiveAt });
      }
      // Only id and title stay in this query's cache; the messages were handed on above.
      return data.threads.map(({ id, title }) => ({ id, title: title.trim() || translate("Чат") }));
    },
    enabled: isNear && teamId !== null,
  });

  // The workspace may tell of activity that no event has brought.
  const seenActivity = useRef(activityTs);
  // The ref starts at the present value, so mounting asks for nothing; only a later change does.
  // Without a workspace the change isn't noted, so it is still caught up with once there is one.
  useEffect(() => {
    if (seenActivity.current === activityTs || teamId === null) return;
    seenActivity.current = activityTs;
    streamDeckCache.catchUp(client, { teamId, streamId: id }, activityTs);
  }, [client, teamId, id, activityTs]);

  const selectUnread = useCallback(
    ({ streams }: TeamOverviewSnapshot) => findRow(streams, id)?.unreadThreads,
    [id],
  );
  // A null workspace for a row far away, and mayLoad false: this reads an overview but doesn't
  // request it.
  const unread = useTeamOverviewSelect(isNear ? teamId : null, selectUnread, { mayLoad: false }).data;
  const listed = useListedChats({ teamId: teamId ?? "", streamId: id });
  // Until the query has answered there are no cards, even if unread chats are already known.
  const chats = useMemo(() => (loaded ? withUnread(loaded, unread) : NO_CHATS), [loaded, unread]);
  const rows = useSomeConversationRows(
    teamId ?? "",
    chats.map(({ id }) => id),
  );
  const calls = useCallStore(
    useSameSelection((state) => chats.map(({ id }) => state.calls[callKey({ teamId, threadId: id })])),
  );
  const viewerId = useViewerIn(teamId);
  const faces = useMemo(
    () =>
      chats.flatMap((chat, index) => {
        // Rows and calls are matched to chats by index, so all three must come from the same list.
        // A chat without a row gets no card yet.
        const row = rows[index];
        // The overview also names some that were read since.
        if (!row || (row.unread === 0 && !findRow(loaded, chat.id))) return [];
        const call = callPresence(calls[index], { teamId, viewerId });
        return { ...toFace(chat, row, listed), call };
      }),
    [loaded, chats, rows, listed, calls, teamId, viewerId],
  );

  // An older chat has its card only while it is unread, but the one that is being read keeps it. Of the loaded ones
  // none goes but those that are deleted.
  const [older, setOlder] = useState<DeckFace>();
  // Say an older chat with 2 unread is opened: it has a face and is remembered. Once read, it
  // drops out of the faces, but as its id is still openChatId the remembered face is added again.
  // Opening one of the loaded chats clears the memory.
  const open = faces.find((face) => face.id === openChatId);
  const next = open && findRow(loaded, open.id) ? undefined : (open ?? older);
  // Setting state while rendering makes React render again at once; the comparison keeps this from
  // looping.
  if (next !== older) setOlder(next);
  const kept = !open && older?.id === openChatId ? older : undefined;
  // With unread 0 the kept card doesn't queue as unread, whatever count it was remembered with.
  return useMemo(() => buildDeck(kept ? [...faces, { ...kept, unread: 0 }] : faces), [faces, kept]);
}

/** The stream's own list, once it was opened: it also has chats that were active long ago. Loads nothing. */
function useListedChats({ teamId, streamId }: StreamKey): InfiniteData<StreamThreadsPage> | undefined {
  const client = useQueryClient();
  const sort = { field: "last_message_date", type: "DESC" };
  // Has to equal the key under which the stream's list is cached, sort included, or nothing is
  // found.
  const queryKey = boardThreadsCache.keys.list({ view: "kanban", teamId, streamId, sort });
  // The key is a new object at each render; its hash is a string that stays equal, so the
  // subscription isn't renewed.
  const hash = hashKey(queryKey);
  // Every deck listens, and most of what the cache tells is about other data.
  const subscribe = useCallback(
    (notify: () => void) =>
      client.getQueryCache().subscribe(({ query }) => {
        if (query.queryHash === hash) notify();
      }),
    [client, hash],
  );
  return useSyncExternalStore(subscribe, () => readQueryData(client, queryKey));
}

function toFace(
  chat: DeckChat,
  { last, activeAt, unread }: ConversationRow,
  listed: InfiniteData<StreamThreadsPage> | undefined,
): Omit<DeckFace, "call"> {
  // The list is asked only when the row knows neither a message nor a time of activity.
  const message =
    last || activeAt
      ? null
      : findRow(
          listed?.pages.flatMap(({ data }) => data.threads),
          chat.id,
        )?.lastMessage;
  // With no message but activity at 5000, the preview is empty and the time 5000; activity 0
  // becomes null, meaning nothing was written.
  const { text: preview = "", at: ts = activeAt || null } =
    last ?? (message && lastMessageOfRow(message)) ?? {};
  return { ...chat, preview, ts, unread };
}

/** The overview names the chats that are unread. */
function withUnread(loaded: DeckChat[], unreadThreads: OverviewUnreadThread[] = []): DeckChat[] {
  // Leaves out what is loaded already, so no chat gets two cards: 10 loaded and 3 unread, one of
  // them among the 10, make 12.
  const others = unreadThreads.filter(({ id }) => !findRow(loaded, id));
  return [...loaded, ...others.map(({ id, name }) => ({ id, title: name.trim() || translate("Чат") }))];
}
