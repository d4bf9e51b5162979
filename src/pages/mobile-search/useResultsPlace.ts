import { type UIEvent, useLayoutEffect, useRef, useState } from "react";
import { useNavigationType } from "react-router";
import { registerResetStep } from "@/shared/lib/session/resetSteps";
import type { SearchSection } from "@/shared/ui/placeholders/searchSections";

interface ResultsPlace {
  query: string;
  /** The only kind that is listed; null for all. */
  shownAlone: SearchSection | null;
  peopleCount: number;
  top: number;
}

/** Thousands at once would hold up the phone. */
const PEOPLE_STEP = 50;

/** Outlives the page, which goes away with each result that is opened. */
let place: ResultsPlace | null = null;
registerResetStep(() => {
  place = null;
});

/** New results are of all kinds and begin at their top; those that one comes back to stand as they were left. */
export function useResultsPlace(query: string) {
  const ref = useRef<HTMLDivElement>(null);
  const isBack = useNavigationType() === "POP";
  const [before] = useState(() => (isBack && place?.query === query ? place : null));
  const [shownAlone, showAlone] = useState(before?.shownAlone ?? null);
  const [people, setPeople] = useState({ query, count: before?.peopleCount ?? PEOPLE_STEP });
  const peopleCount = people.query === query ? people.count : PEOPLE_STEP;
  useLayoutEffect(() => {
    if (place?.query !== query || place.shownAlone !== shownAlone) {
      place = { query, shownAlone, peopleCount: PEOPLE_STEP, top: 0 };
    }
    if (ref.current) ref.current.scrollTop = place.top;
  }, [query, shownAlone]);
  const onScroll = ({ currentTarget }: UIEvent) => {
    place = { query, shownAlone, peopleCount, top: currentTarget.scrollTop };
  };
  const showMorePeople = () => setPeople({ query, count: peopleCount + PEOPLE_STEP });
  return { scroller: { ref, onScroll }, shownAlone, showAlone, peopleCount, showMorePeople };
}
