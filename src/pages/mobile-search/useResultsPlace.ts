import { type UIEvent, useLayoutEffect, useRef } from "react";
import { registerResetStep } from "@/shared/lib/session/resetSteps";

/** Outlives the page, which goes away with each result that is opened. */
let place: { query: string; top: number } | null = null;
registerResetStep(() => {
  place = null;
});

/** The results of a new query begin at their top; those that one comes back to stand where they were left. */
export function useResultsPlace(query: string) {
  const ref = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    if (place?.query !== query) place = null;
    if (ref.current) ref.current.scrollTop = place?.top ?? 0;
  }, [query]);
  const onScroll = ({ currentTarget }: UIEvent) => {
    place = { query, top: currentTarget.scrollTop };
  };
  return { ref, onScroll };
}
