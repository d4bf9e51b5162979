import { useState } from "react";
import { readLocalJson, writeLocalJson } from "@/shared/lib/storage/localStore";
import { asText, parseList } from "@/shared/lib/wire/fields";

// Removed at sign-out by its key, so that this page need not be loaded for it.
const KEY = "ui.search.recent";
const MAX_QUERIES = 10;

/** What was searched for on this page, newest first. */
export function useRecentQueries() {
  const [queries, setQueries] = useState(() => parseList(readLocalJson(KEY), asText));
  const save = (next: string[]) => {
    writeLocalJson(KEY, next);
    setQueries(next);
  };
  return {
    queries,
    remember(text: string) {
      const query = text.trim();
      if (query) save([query, ...queries.filter((known) => known !== query)].slice(0, MAX_QUERIES));
    },
    clear: () => save([]),
  };
}
