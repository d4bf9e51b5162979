import { keepPreviousData, useQuery, useQueryClient } from "@tanstack/react-query";
import { useEffect } from "react";
import { useDebouncedValue } from "@/shared/lib/react/useDebouncedValue";
import { SEARCH_PAGE_SIZE, searchTeam, searchWholeTeam } from "./api";
import type { PersonHit, SearchType } from "./records";
import { type SearchTarget, useSearchPanelStore } from "./searchPanelStore";
import { useTypedQueryText } from "./teamSearchStore";

const MIN_LENGTH = 2;
const DEBOUNCE_MS = 300;
const MAX_PEOPLE = 20;

export const searchKeys = {
  results: (teamId: string | null, query: string) => ["search", teamId, query],
  inThread: (teamId: string | null, threadId: string, query: string) => [
    "search",
    teamId,
    "in-thread",
    threadId,
    query,
  ],
  people: (teamId: string | null, query: string) => ["search", teamId, "people", query],
};

/** An answer stays while the next one loads, and is not asked for again by itself. */
const SEARCH_OPTIONS = {
  placeholderData: keepPreviousData,
  refetchOnWindowFocus: false,
  refetchOnReconnect: (query: { state: { status: string } }) => query.state.status === "error",
} as const;

/** In one conversation only its messages are looked for. */
const scopedTypes = ({ kind }: SearchTarget): SearchType[] => [
  kind === "chat" ? "chat_messages" : "comments",
];

/** What is found for the text in the search field. */
export function useTeamSearchResults(teamId: string | null) {
  const text = useTypedQueryText(teamId).trim();
  const query = useSettledQuery(text);
  const scope = useSearchPanelStore((state) => state.searchScope);
  const answer = useQuery({
    queryKey: scope ? searchKeys.inThread(teamId, scope.threadId, query) : searchKeys.results(teamId, query),
    queryFn: ({ signal }) => {
      if (!scope) return searchWholeTeam(teamId ?? "", query, signal);
      const { threadId } = scope;
      const request = { query, types: scopedTypes(scope), limit: SEARCH_PAGE_SIZE, threadId };
      return searchTeam(teamId ?? "", request, signal);
    },
    enabled: teamId !== null && query !== "",
    ...SEARCH_OPTIONS,
  });
  // No event keeps an answer true: who asks again must find what was written since, and not what was deleted.
  const client = useQueryClient();
  // biome-ignore lint/correctness/useExhaustiveDependencies: whenever an answer leaves the screen
  useEffect(
    () => () => void client.invalidateQueries({ queryKey: ["search", teamId], refetchType: "none" }),
    [client, teamId, query, scope],
  );
  const isTyping = text.length >= MIN_LENGTH && text !== query;
  // What was found for the query before may stand in for a moment, but not until the network is back.
  const isWaiting = answer.isPaused && (!answer.data || answer.isPlaceholderData);
  return { answer, results: answer.data, query, scope, isTyping, isWaiting, textLength: text.length };
}

const NOBODY: PersonHit[] = [];

/** People, without bots, for pickers that look beyond the people they know. */
export function useTeamPeopleSearch(
  teamId: string | null,
  text: string,
  isEnabled = true,
): { people: PersonHit[]; isSearching: boolean } {
  const query = useSettledQuery(text.trim());
  const isRunning = isEnabled && teamId !== null && query !== "";
  const { data, isFetching } = useQuery({
    queryKey: searchKeys.people(teamId, query),
    queryFn: async ({ signal }) => {
      const request = { query, types: ["users"], limit: MAX_PEOPLE } as const;
      const { pages } = await searchTeam(teamId ?? "", request, signal);
      return (pages.users?.hits ?? []).filter(
        (hit): hit is PersonHit => hit.kind === "person" && !hit.isDigital,
      );
    },
    enabled: isRunning,
    ...SEARCH_OPTIONS,
  });
  return { people: (isRunning && data) || NOBODY, isSearching: isRunning && isFetching };
}

/** What is worth a request: empty while somebody types, and for a single letter. */
function useSettledQuery(text: string): string {
  const settled = useDebouncedValue(text, DEBOUNCE_MS);
  return text.length >= MIN_LENGTH && settled.length >= MIN_LENGTH ? settled : "";
}
