import { hashKey, type InfiniteData, useQueryClient } from "@tanstack/react-query";
import { useCallback, useEffect, useMemo, useRef, useState, useSyncExternalStore } from "react";
import { isActionBlockText } from "@/entities/messages/cardBlocks";
import { getStreamThreadsForTeam } from "@/entities/streams/api";
import { boardThreadsCache } from "@/entities/streams/boardThreadsCache";
import { type StreamKey, streamCache } from "@/entities/streams/cache";
import { type DeckFace, streamDeckCache } from "@/entities/streams/deckCache";
import type { StreamThreadItem, StreamThreadsPage } from "@/entities/streams/threadRows";
import { useTeamOverviewSelect } from "@/entities/team-overview/queries";
import type { OverviewUnreadThread, TeamOverviewSnapshot } from "@/entities/team-overview/records";
import { findRow } from "@/entities/team-overview/rows";
import type { SidebarItem } from "@/features/sidebar-items/items";
import { messagePreviewLine, toPreviewMessage } from "@/features/sidebar-items/messagePreview";
import { translate } from "@/shared/lib/i18n/translate";
import { readQueryData } from "@/shared/lib/query/cacheAccess";
import { useTypedQuery } from "@/shared/lib/query/useTypedQuery";
import { normalizeWireId } from "@/shared/lib/wire/wireId";
import { buildDeck, type Deck } from "./deckModel";

const CHATS_TO_LOAD = 10;

/** The chats of a stream that were active last, and all that are unread. Nothing is loaded for a row far away. */
export function useStreamDeck(
  teamId: string | null,
  { id, activityTs }: SidebarItem,
  openChatId: string | null,
  isNear: boolean,
): Deck {
  const client = useQueryClient();
  const { data: loaded } = useTypedQuery("stream-deck-top", {
    queryKey: streamCache.keys.deckTop({ teamId: teamId ?? "", streamId: id }),
    async queryFn({ signal }) {
      const order = { sort_field: "last_message_date", sort_type: "DESC" } as const;
      const page = { limit: CHATS_TO_LOAD, signal };
      return (await getStreamThreadsForTeam(teamId ?? "", id, { ...order, ...page })).data.threads.map(
        toFace,
      );
    },
    enabled: isNear && teamId !== null,
  });

  // The workspace may tell of activity that no event has brought.
  const seenActivity = useRef(activityTs);
  useEffect(() => {
    if (seenActivity.current === activityTs || teamId === null) return;
    seenActivity.current = activityTs;
    streamDeckCache.catchUp(client, { teamId, streamId: id }, activityTs);
  }, [client, teamId, id, activityTs]);

  const selectUnread = useCallback(
    ({ streams }: TeamOverviewSnapshot) => findRow(streams, id)?.unreadThreads,
    [id],
  );
  const unread = useTeamOverviewSelect(isNear ? teamId : null, selectUnread).data;
  const listed = useListedChats({ teamId: teamId ?? "", streamId: id });
  const faces = useMemo(() => (loaded ? withUnread(loaded, unread, listed) : []), [loaded, unread, listed]);

  // An older chat has its card only while it is unread, but the one that is being read keeps it. Of the loaded ones
  // none goes but those that are deleted.
  const [older, setOlder] = useState<DeckFace>();
  const open = faces.find((face) => face.id === openChatId);
  const next = open && findRow(loaded, open.id) ? undefined : (open ?? older);
  if (next !== older) setOlder(next);
  const kept = !open && older?.id === openChatId ? older : undefined;
  return useMemo(() => buildDeck(kept ? [...faces, { ...kept, unread: 0 }] : faces), [faces, kept]);
}

/** The stream's own list, once it was opened: it also has chats that were active long ago. Loads nothing. */
function useListedChats({ teamId, streamId }: StreamKey): InfiniteData<StreamThreadsPage> | undefined {
  const client = useQueryClient();
  const queryKey = boardThreadsCache.keys.list({ view: "chats", teamId, streamId });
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

function toFace(thread: StreamThreadItem): DeckFace {
  const { id, title, lastMessage: message, updatedAt, createdAt } = thread;
  const hasPreview = message && !isActionBlockText(message.text);
  return {
    id,
    title: title.trim() || translate("Чат"),
    preview: hasPreview ? messagePreviewLine(toPreviewMessage(message)) : "",
    ts: message?.createdAt || (updatedAt ?? createdAt),
    unread: thread.unreadCount,
  };
}

/** The overview hears of every message, and names only the chats that are unread. */
function withUnread(
  loaded: DeckFace[],
  unreadThreads: OverviewUnreadThread[] | undefined,
  listed: InfiniteData<StreamThreadsPage> | undefined,
): DeckFace[] {
  if (!unreadThreads) return loaded;
  const rows = listed?.pages.flatMap(({ data }) => data.threads);
  const others = unreadThreads.flatMap(({ id, name, unreadCount: unread }) => {
    const threadId = normalizeWireId(id);
    if (!threadId || unread === 0 || findRow(loaded, threadId)) return [];
    const row = findRow(rows, threadId);
    const { preview, ts } = row ? toFace(row) : { preview: "", ts: null };
    return { id: threadId, title: name.trim() || translate("Чат"), preview, ts, unread };
  });
  const known = loaded.map((face) => ({
    ...face,
    unread: findRow(unreadThreads, face.id)?.unreadCount ?? 0,
  }));
  return [...known, ...others];
}
