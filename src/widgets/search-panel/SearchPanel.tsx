/*
 * Draws the search as one column: the field, then the chip of the scope or the tabs, and below
 * them a scrolling card. The team's results pass through useWithKnownHits, and useSearchTab then
 * settles which of them may be shown and under which tab. The tabs and the outcome share one
 * choose, so either can switch what is listed.
 */
import { useEffect, useRef } from "react";
import { useSearchPanelStore } from "@/features/search/searchPanelStore";
import { useTeamSearchStore } from "@/features/search/teamSearchStore";
import { useTeamSearchResults } from "@/features/search/useTeamSearchResults";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { WORKSPACE_CARD_CLASS } from "@/shared/ui/panes/paneStyles";
import { SearchField, SearchScopeChip } from "./SearchField";
import { SearchIntro } from "./SearchIntro";
import { SearchOutcome } from "./SearchOutcome";
import { SearchTabs, useSearchTab } from "./SearchTabs";
import { useWithKnownHits } from "./useWithKnownHits";

/** Takes the place of the sidebar. It stays when a result is opened, so that one can go on to the next. */
export default function SearchPanel({ teamId }: { teamId: string }) {
  const { t } = useI18n();
  const search = useWithKnownHits(teamId, useTeamSearchResults(teamId));
  const { query, scope } = search;
  // These results are undefined while nothing fit to be shown is there, even if search.results
  // still holds something. That is why the outcome is given both.
  const { tab, results, isRefreshing, choose } = useSearchTab(search);

  const scroller = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: what is listed anew begins at its top
  useEffect(() => {
    // Only a new query or another tab leads here. Further pages of the same listing change
    // neither, so whoever has scrolled down to them keeps his place.
    if (scroller.current) scroller.current.scrollTop = 0;
  }, [query, tab]);

  // The card chooses by search.textLength and not by results: once there is text the outcome is
  // drawn, also with results still undefined.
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
        <SearchTabs tab={tab} results={results} onChoose={choose} />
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
            <SearchOutcome teamId={teamId} search={search} results={results} tab={tab} onChooseTab={choose} />
          )}
        </div>
      </div>
    </search>
  );
}
