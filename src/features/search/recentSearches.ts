import { create } from "zustand";
import { persist } from "zustand/middleware";
import { registerResetStep } from "@/shared/lib/session/resetSteps";
import { readLocalJson, removeLocal, writeLocalJson } from "@/shared/lib/storage/localStore";
import { asRecord, asText, parseList } from "@/shared/lib/wire/fields";

const MAX_QUERIES = 8;

interface RecentSearches {
  /** Newest first. */
  queries: string[];
}

/** What led somebody to a result in the search panel. */
const useRecentSearchesStore = create<RecentSearches>()(
  persist((): RecentSearches => ({ queries: [] }), {
    name: "qlo.search.recent.v1",
    version: 1,
    storage: {
      getItem(key) {
        const state = asRecord(asRecord(readLocalJson(key))?.state);
        return state && { state: { queries: parseList(state.queries, asText) }, version: 1 };
      },
      setItem: writeLocalJson,
      removeItem: removeLocal,
    },
  }),
);

registerResetStep(clearRecentSearches);

export const useRecentSearches = () => useRecentSearchesStore(({ queries }) => queries);

export function addRecentSearch(text: string): void {
  const query = text.trim();
  if (!query) return;
  const folded = query.toLowerCase();
  change((queries) =>
    [query, ...queries.filter((known) => known.toLowerCase() !== folded)].slice(0, MAX_QUERIES),
  );
}

export const removeRecentSearch = (query: string): void =>
  change((queries) => queries.filter((known) => known !== query));

export function clearRecentSearches(): void {
  useRecentSearchesStore.setState({ queries: [] });
}

function change(update: (queries: string[]) => string[]): void {
  // Another tab may have added some meanwhile.
  void useRecentSearchesStore.persist.rehydrate();
  useRecentSearchesStore.setState(({ queries }) => ({ queries: update(queries) }));
}
