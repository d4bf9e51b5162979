import type { SearchHit, SearchResults } from "@/features/search/records";
import type { useTeamSearchResults } from "@/features/search/useTeamSearchResults";
import { chatPath, streamPath } from "@/shared/lib/routes/paths";
import { useLocalMatches } from "./useLocalMatches";

const NO_PAGE = { hits: [], receivedCount: 0, total: 0, hasMore: false };

/** Where people have several workspaces the service finds no people, streams and rooms, but all are known here. */
export function useWithKnownHits(
  teamId: string,
  search: ReturnType<typeof useTeamSearchResults>,
): ReturnType<typeof useTeamSearchResults> {
  const { people, streams, chats } = useLocalMatches(teamId, search.query);
  const { results } = search;
  if (!results || search.scope) return search;

  const nothingElse = { snippet: null, time: null, streamId: null, threadId: null, messageId: null };

  const users = people.map(({ id, name, avatarUrl, isBlocked, isBlockedBy, chat }): SearchHit => {
    const path = chat ? chatPath(chat.id) : null;
    return {
      ...nothingElse,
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
      ...nothingElse,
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
        ...nothingElse,
        kind: "chat",
        key: `thread-${id}`,
        title,
        authorName: null,
        threadId: id,
        path: chatPath(id),
      }),
    );

  const pageOf = (hits: SearchHit[]) => ({ ...NO_PAGE, hits });
  const { threads = NO_PAGE } = results.pages;
  const others = threads.hits.filter(({ key }) => !rooms.some((room) => room.key === key));
  // The service counts the rooms too, also those on its next pages.
  const comingRooms = rooms.length + others.length - threads.hits.length;
  const coming = Math.max(threads.total - threads.receivedCount - comingRooms, 0);
  const pages: SearchResults["pages"] = {
    ...results.pages,
    users: pageOf(users),
    streams: pageOf(teams),
    threads: { ...threads, hits: [...rooms, ...others], total: threads.receivedCount + coming },
  };
  return { ...search, results: { ...results, pages } };
}
