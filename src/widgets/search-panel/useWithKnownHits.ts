import type { SearchHit, SearchResults } from "@/features/search/records";
import type { useTeamSearchResults } from "@/features/search/useTeamSearchResults";
import type { SidebarItem } from "@/features/sidebar-items/items";
import { sidebarItemPath } from "@/features/sidebar-items/useOpenSidebarItem";
import { offers } from "@/shared/config/contours";
import { bridgeDialogPath, chatPath, streamPath } from "@/shared/lib/routes/paths";
import { useLocalMatches } from "./useLocalMatches";

const NO_PAGE = { hits: [], receivedCount: 0, total: 0, hasMore: false };
const NOTHING_ELSE = { snippet: null, time: null, streamId: null, threadId: null, messageId: null };

const toKeptHit = (item: SidebarItem): SearchHit => ({
  ...NOTHING_ELSE,
  kind: "chat",
  key: `dialog-${item.id}`,
  title: item.title,
  authorName: null,
  bridgeId: item.bridgeId,
  path: sidebarItemPath(item),
});

const toDialogHit = ({
  id,
  title,
  mail,
  last,
  bridge,
}: ReturnType<typeof useLocalMatches>["dialogs"][number]): SearchHit => ({
  ...NOTHING_ELSE,
  kind: "chat",
  key: `dialog-${bridge.id}-${id}`,
  title,
  // Many letters come from the same sender.
  snippet: mail?.subject ?? null,
  time: last?.at ?? null,
  authorName: null,
  bridgeId: bridge.id,
  path: bridgeDialogPath(bridge.id, id),
});

/**
 * The service finds no dialogs by the names of customers, and where people have several workspaces no people, streams and
 * rooms either, but all are known here.
 */
export function useWithKnownHits(
  teamId: string,
  search: ReturnType<typeof useTeamSearchResults>,
): ReturnType<typeof useTeamSearchResults> {
  const { people, streams, chats, bridges, dialogs } = useLocalMatches(teamId, search.query);
  const { results } = search;
  if (!results || search.scope) return search;

  const kept = bridges.filter(({ kind }) => kind === "bridgeThread").map(toKeptHit);
  // There may be hundreds of customers: they don't stand in the way of chats.
  const customers = dialogs.map(toDialogHit);
  if (!offers("workspaces")) {
    const { chats: found = NO_PAGE } = results.pages;
    const pages = { ...results.pages, chats: { ...found, hits: [...kept, ...found.hits, ...customers] } };
    return { ...search, results: { ...results, pages } };
  }

  const users = people.map(({ id, name, avatarUrl, isBlocked, isBlockedBy, chat }): SearchHit => {
    const path = chat ? chatPath(chat.id) : null;
    return {
      ...NOTHING_ELSE,
      kind: "person",
      key: `user-${id}`,
      title: name,
      path,
      userId: id,
      username: null,
      avatarUrl: avatarUrl ?? null,
      isDigital: false,
      isInvited: false,
      isMember: true,
      isBlocked: isBlocked === true,
      isBlockedBy: isBlockedBy === true,
      canStartChat: !path && !isBlockedBy,
    };
  });
  const teams = streams.map(
    ({ id, title }): SearchHit => ({
      ...NOTHING_ELSE,
      kind: "stream",
      key: `stream-${id}`,
      title,
      authorName: null,
      streamId: id,
      path: streamPath(id),
    }),
  );
  const rooms = chats
    .filter(({ kind }) => kind === "chat")
    .map(
      ({ id, title }): SearchHit => ({
        ...NOTHING_ELSE,
        kind: "chat",
        key: `thread-${id}`,
        title,
        authorName: null,
        threadId: id,
        path: chatPath(id),
      }),
    );

  const { threads = NO_PAGE } = results.pages;
  const others = threads.hits.filter(({ key }) => !rooms.some((room) => room.key === key));
  // The service counts the rooms too, also those on its next pages.
  const comingRooms = rooms.length + others.length - threads.hits.length;
  const coming = Math.max(threads.total - threads.receivedCount - comingRooms, 0);
  const pages: SearchResults["pages"] = {
    ...results.pages,
    users: { ...NO_PAGE, hits: users },
    streams: { ...NO_PAGE, hits: teams },
    threads: {
      ...threads,
      hits: [...kept, ...rooms, ...others, ...customers],
      total: threads.receivedCount + coming,
    },
  };
  return { ...search, results: { ...results, pages } };
}
