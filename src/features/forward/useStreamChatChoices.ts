import { type UseQueryResult, useQuery } from "@tanstack/react-query";
import { useMemo } from "react";
import { getStreamThreadsForTeam } from "@/entities/streams/api";
import { boardThreadsCache } from "@/entities/streams/boardThreadsCache";
import { useTeamStreamsQuery } from "@/entities/streams/chatLists";
import { collectThreads } from "@/entities/streams/threadPages";
import { useDebouncedValue } from "@/shared/lib/react/useDebouncedValue";
import { matchesForwardQuery } from "./forwardTargets";

const MAX_CHATS = 200;
const TYPING_PAUSE_MS = 300;

interface StreamChatChoice {
  id: string;
  title: string;
  streamId: string;
  streamTitle: string;
}

/** The chats of a stream whose titles hold what is typed. The service looks too: a stream may have more than are loaded. */
export function useStreamChatChoices(
  teamId: string,
  streamId: string | null,
  search: string,
): { isLoading: boolean; isError: boolean; chats: StreamChatChoice[] } {
  const typed = search.trim();
  const sought = useDebouncedValue(typed, TYPING_PAUSE_MS);
  const first = useChatsQuery(teamId, streamId, "");
  const found = useChatsQuery(teamId, sought ? streamId : null, sought);
  const streamTitle = useTeamStreamsQuery(teamId).data?.find(({ id }) => id === streamId)?.title ?? "";

  const chats = useMemo(() => {
    const byId = new Map(
      [...(first.data?.threads ?? []), ...(found.data?.threads ?? [])].map((row) => [row.id, row]),
    );
    return [...byId.values()]
      .filter(({ title }) => matchesForwardQuery(title, typed))
      .map(({ id, title }) => ({ id, title, streamId: streamId ?? "", streamTitle }));
  }, [first.data, found.data, typed, streamId, streamTitle]);
  const isSearching = typed !== "" && (typed !== sought || found.isLoading);
  return {
    chats,
    isLoading: first.isLoading || (isSearching && chats.length === 0),
    isError: isMissing(first) || isMissing(found),
  };
}

/** Without a network a query waits, and hasn't failed. */
const isMissing = ({ isError, isPending, isPaused }: UseQueryResult) => isError || (isPending && isPaused);

function useChatsQuery(teamId: string, streamId: string | null, text: string) {
  const filters = text ? [{ field: "text", operation: "eq", values: [text] }] : undefined;
  const scope = { teamId, streamId: streamId ?? "" };
  return useQuery({
    queryKey: [
      ...boardThreadsCache.keys.list({ view: "streamThreads", ...scope, filters }),
      "relation-picker",
      text,
    ],
    queryFn: ({ signal }) =>
      collectThreads(
        (page) => getStreamThreadsForTeam(teamId, scope.streamId, { ...page, filters, signal }),
        MAX_CHATS,
      ),
    enabled: Boolean(teamId && streamId),
  });
}
