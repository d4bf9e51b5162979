import { useEffect, useRef, useState } from "react";
import { useSearchPanelStore } from "@/features/search/searchPanelStore";
import { useTeamSearchStore } from "@/features/search/teamSearchStore";
import { useTeamSearchResults } from "@/features/search/useTeamSearchResults";
import { attachHorizontalWheelScroll } from "@/shared/lib/gestures/horizontalWheelScroll";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { WORKSPACE_CARD_CLASS } from "@/shared/ui/panes/paneStyles";
import { Chip } from "@/shared/ui/pickers/Chip";
import { SearchField, SearchScopeChip } from "./SearchField";
import { SearchIntro } from "./SearchIntro";
import { SearchOutcome } from "./SearchOutcome";
import {
  resolveSearchTab,
  SEARCH_GROUPS,
  type SearchTab,
  searchGroupLabels,
  searchGroupTotal,
  searchTotal,
} from "./searchSections";

/** Takes the place of the sidebar. It stays when a result is opened, so that one can go on to the next. */
export default function SearchPanel({ teamId }: { teamId: string }) {
  const { t } = useI18n();
  const search = useTeamSearchResults(teamId);
  const { answer, query, scope, isWaiting } = search;
  const results = query && !isWaiting ? answer.data : undefined;

  const [choice, setChoice] = useState<SearchTab | null>(null);
  const [lastQuery, setLastQuery] = useState(query);
  if (query !== lastQuery) {
    setLastQuery(query);
    // What was chosen before anything was typed holds for the first query.
    if (lastQuery) setChoice(null);
  }
  const tab = resolveSearchTab(choice ?? (scope ? "messages" : "all"), results);
  const choose = (next: SearchTab) => {
    setChoice(next);
    useTeamSearchStore.getState().resetHighlight();
  };

  const scroller = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: what is listed anew begins at its top
  useEffect(() => {
    if (scroller.current) scroller.current.scrollTop = 0;
  }, [query, tab]);

  const labels = searchGroupLabels(t);
  const isRefreshing = answer.isFetching && results !== undefined;
  return (
    <search aria-label={t("Поиск")} className="flex h-full flex-col px-3 pb-3">
      <div className="flex h-header shrink-0 items-center gap-2">
        <SearchField teamId={teamId} onClose={useSearchPanelStore.getState().closeSearch} />
      </div>
      {scope ? (
        <div className="flex h-9 shrink-0">
          <SearchScopeChip title={scope.title} />
        </div>
      ) : (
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
            onSelect={() => choose("all")}
          />
          {SEARCH_GROUPS.map((group) => {
            const total = searchGroupTotal(results, group);
            return (
              <Chip
                key={group}
                ref={tab === group ? reveal : undefined}
                label={labels[group]}
                count={total || null}
                isActive={tab === group}
                disabled={results !== undefined && total === 0}
                onSelect={() => choose(group)}
              />
            );
          })}
        </div>
      )}
      <div className={`${WORKSPACE_CARD_CLASS} relative min-h-0 flex-1 shadow-card`}>
        {isRefreshing && (
          <div className="absolute inset-x-4 top-0 h-0.5 animate-pulse rounded-full bg-primary" />
        )}
        <div
          ref={scroller}
          className="flex min-h-0 flex-1 flex-col overflow-y-auto overscroll-contain p-2 -outline-offset-1"
        >
          {search.textLength === 0 ? (
            <SearchIntro
              scope={scope}
              onPick={(picked) => useTeamSearchStore.getState().setQuery(teamId, picked)}
            />
          ) : (
            <SearchOutcome teamId={teamId} search={search} tab={tab} onChooseTab={choose} />
          )}
        </div>
      </div>
    </search>
  );
}

function reveal(chip: HTMLElement | null): void {
  chip?.scrollIntoView({ block: "nearest", inline: "nearest" });
}
