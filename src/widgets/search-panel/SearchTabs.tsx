/*
 * Settles which kind of results is listed, and draws the chips that choose it. The hook holds the
 * choice and passes on results only when they say something about the present query. The chips
 * keep no state: they show the tab they are given and report a click through onChoose, which leads
 * back to the hook's choose.
 */
import { useState } from "react";
import type { SearchResults } from "@/features/search/records";
import { useTeamSearchStore } from "@/features/search/teamSearchStore";
import type { useTeamSearchResults } from "@/features/search/useTeamSearchResults";
import { attachHorizontalWheelScroll } from "@/shared/lib/gestures/horizontalWheelScroll";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Chip } from "@/shared/ui/pickers/Chip";
import {
  resolveSearchTab,
  type SearchTab,
  searchableGroups,
  searchGroupLabels,
  searchGroupTotal,
  searchTotal,
} from "./searchSections";

/** Which kind of results is listed. */
export function useSearchTab(search: ReturnType<typeof useTeamSearchResults>) {
  const { answer, query, scope } = search;
  // That the words before weren't found says nothing of these.
  const isUnknown = answer.isPlaceholderData && search.results && searchTotal(search.results) === 0;
  // Undefined means not known yet, which differs from a total of 0: the chips are disabled only by
  // the latter. Hits of the query before may stay during a fetch, and isRefreshing then tells so.
  const results = query && !search.isWaiting && !isUnknown ? search.results : undefined;
  // Null leaves the default in force. A choice outlasts the fallback to all: with files chosen and
  // no results yet the tab is all, and it becomes files once their total is above 0.
  const [choice, setChoice] = useState<SearchTab | null>(null);
  const [lastQuery, setLastQuery] = useState(query);
  // Set while rendering, so React starts over before the old choice is drawn under the new query.
  // From "" to "a" the choice is kept, from "a" to "ab" it is dropped.
  if (query !== lastQuery) {
    setLastQuery(query);
    // What was chosen before anything was typed holds for the first query.
    if (lastQuery) setChoice(null);
  }
  return {
    results,
    isRefreshing: answer.isFetching && results !== undefined,
    tab: resolveSearchTab(choice ?? (scope ? "messages" : "all"), results),
    choose(next: SearchTab) {
      setChoice(next);
      useTeamSearchStore.getState().resetHighlight();
    },
  };
}

interface SearchTabsProps {
  tab: SearchTab;
  results: SearchResults | undefined;
  onChoose(tab: SearchTab): void;
}

export function SearchTabs({ tab, results, onChoose }: SearchTabsProps) {
  const { t } = useI18n();
  const labels = searchGroupLabels(t);
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset holds fields, this says what is listed
    <div
      ref={attachHorizontalWheelScroll}
      role="group"
      aria-label={t("Что показать")}
      // The arrow keys go on stepping through the results.
      onMouseDown={(event) => event.preventDefault()}
      className="no-scrollbar -mx-1 -mt-1 flex h-10 shrink-0 items-start gap-1.5 overflow-x-auto px-1 pt-1"
    >
      <Chip
        ref={tab === "all" ? reveal : undefined}
        label={t("Все")}
        count={results && searchTotal(results)}
        isActive={tab === "all"}
        onSelect={() => onChoose("all")}
      />
      {searchableGroups().map((group) => {
        // Without results this is 0 for each group, so the chip shows no count but can still be
        // chosen.
        const total = searchGroupTotal(results, group);
        return (
          <Chip
            key={group}
            ref={tab === group ? reveal : undefined}
            label={labels[group]}
            count={total || null}
            isActive={tab === group}
            disabled={results !== undefined && total === 0}
            onSelect={() => onChoose(group)}
          />
        );
      })}
    </div>
  );
}

/**
 * React calls this with the chip that becomes active, and with null when one ceases to be. As a
 * function of the module it stays the same between renders, so drawing the tabs again doesn't
 * scroll.
 */
function reveal(chip: HTMLElement | null): void {
  chip?.scrollIntoView({ block: "nearest", inline: "nearest" });
}
