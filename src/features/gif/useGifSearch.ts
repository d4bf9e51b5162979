import { useEffect, useState } from "react";
import { useDebouncedValue } from "@/shared/lib/react/useDebouncedValue";
import { GIF_PAGE, type GifResult, searchGifs } from "./api";

const SEARCH_DELAY_MS = 350;

interface GifSearch {
  state: "loading" | "ready" | "error";
  gifs: readonly GifResult[];
  hasMore: boolean;
}

/** Follows the text when the typing pauses. `showMore` asks for the next page. */
export function useGifSearch(text: string): GifSearch & { showMore: () => void } {
  const query = useDebouncedValue(text, SEARCH_DELAY_MS);
  const [wanted, setWanted] = useState({ query, offset: 0 });
  const [search, setSearch] = useState<GifSearch>({ state: "loading", gifs: [], hasMore: false });
  if (wanted.query !== query) setWanted({ query, offset: 0 });

  useEffect(() => {
    const { query, offset } = wanted;
    const controller = new AbortController();
    const { signal } = controller;
    setSearch((now) => ({ ...now, state: "loading" }));
    searchGifs(query, { offset, signal }).then(
      (found) => {
        if (signal.aborted) return;
        setSearch(({ gifs }) => ({
          state: "ready",
          gifs: offset === 0 ? found : appendNew(gifs, found),
          hasMore: found.length >= GIF_PAGE,
        }));
      },
      () => {
        if (!signal.aborted) setSearch((now) => ({ ...now, state: "error" }));
      },
    );
    return () => controller.abort();
  }, [wanted]);

  return {
    ...search,
    showMore() {
      // A page that failed is asked for again.
      const next = search.state === "error" ? wanted.offset : wanted.offset + GIF_PAGE;
      setWanted({ query, offset: next });
    },
  };
}

/** What is popular changes between two pages, so that one can bring again what the other had. */
function appendNew(gifs: readonly GifResult[], found: readonly GifResult[]): GifResult[] {
  const known = new Set(gifs.map(({ id }) => id));
  return [...gifs, ...found.filter(({ id }) => !known.has(id))];
}
