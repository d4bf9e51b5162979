import { type UIEvent, useLayoutEffect, useRef, useState } from "react";
import { useNavigationType } from "react-router";
import { registerResetStep } from "@/shared/lib/session/resetSteps";
import type { SearchSection } from "@/shared/ui/placeholders/searchSections";

interface ResultsPlace {
  query: string;
  /** The only kind that is listed; null for all. */
  shownAlone: SearchSection | null;
  top: number;
}

/** Outlives the page, which goes away with each result that is opened. */
let place: ResultsPlace | null = null;
registerResetStep(() => {
  place = null;
});

/** New results are of all kinds and begin at their top; those that one comes back to stand as they were left. */
export function useResultsPlace(query: string) {
  const ref = useRef<HTMLDivElement>(null);
  const isBack = useNavigationType() === "POP";
  const [shownAlone, showAlone] = useState(() =>
    isBack && place?.query === query ? place.shownAlone : null,
  );
  useLayoutEffect(() => {
    if (place?.query !== query || place.shownAlone !== shownAlone) place = { query, shownAlone, top: 0 };
    if (ref.current) ref.current.scrollTop = place.top;
  }, [query, shownAlone]);
  const onScroll = ({ currentTarget }: UIEvent) => {
    place = { query, shownAlone, top: currentTarget.scrollTop };
  };
  return { ref, onScroll, shownAlone, showAlone };
}
