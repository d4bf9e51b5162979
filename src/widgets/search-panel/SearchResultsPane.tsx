/*
 * Lays what was found over the parent, and draws nothing while the typed text is blank. The outer
 * component reads only that text, and the inner one holds the search itself. The cross and an
 * opened result take the same way out, which clears the search store and then tells the parent.
 */
import { X } from "lucide-react";
import { useSearchTarget } from "@/features/search/searchPanelStore";
import { useTeamSearchStore, useTypedQueryText } from "@/features/search/teamSearchStore";
import { useTeamSearchResults } from "@/features/search/useTeamSearchResults";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";
import { SearchScopeChip } from "./SearchField";
import { SearchOutcome } from "./SearchOutcome";
import { SearchTabs, useSearchTab } from "./SearchTabs";
import { useWithKnownHits } from "./useWithKnownHits";

interface SearchResultsPaneProps {
  teamId: string;
  /** Something was opened, or nothing is looked for any more. */
  onLeave(): void;
}

/** Lies over what its parent shows, for as long as something is typed into the search field. */
export default function SearchResultsPane(props: SearchResultsPaneProps) {
  // Spaces alone count as nothing typed. The check needs a component of its own, since hooks can't
  // be skipped halfway: when the text becomes blank Results is unmounted, and the chosen tab is
  // forgotten with it.
  return useTypedQueryText(props.teamId).trim() !== "" && <Results {...props} />;
}

function Results({ teamId, onLeave }: SearchResultsPaneProps) {
  const { t } = useI18n();
  const search = useWithKnownHits(teamId, useTeamSearchResults(teamId));
  const { query, scope } = search;
  // The chat beneath isn't shown, but a search that is begun anew stays in it.
  useSearchTarget(scope ?? { threadId: null, kind: "chat" });
  // Within a scope no tabs are drawn, so the tab stays at its default: messages, or all while no
  // messages are found.
  const { tab, results, isRefreshing, choose } = useSearchTab(search);
  // Also handed to the outcome as onOpened, so here the first opened result ends the search. The
  // search is cleared before onLeave, which may take this pane away.
  const leave = () => {
    useTeamSearchStore.getState().clear();
    onLeave();
  };
  // The pane hangs on the typed text, the title on the query of the results. That query can be
  // empty while something is typed, and then the title does without the quotes.
  const title = query ? t("Результаты поиска «{{query}}»", { query }) : t("Результаты поиска");
  return (
    <section aria-label={t("Результаты поиска")} className="absolute inset-0 z-panel flex flex-col bg-card">
      <header className="flex h-header shrink-0 items-center gap-2 px-4">
        <h2 className="min-w-0 flex-1 truncate font-semibold text-base">
          {title}
          {isRefreshing && "…"}
        </h2>
        <TooltipIconButton
          tooltip={t("Закрыть поиск")}
          onClick={leave}
          className="size-9 rounded-full text-muted-foreground hover:text-foreground max-md:size-touch"
        >
          <X aria-hidden className="size-5" />
        </TooltipIconButton>
      </header>
      <div className="flex shrink-0 flex-col px-4">
        {scope ? (
          <div className="flex h-9">
            <SearchScopeChip title={scope.title} />
          </div>
        ) : (
          <SearchTabs tab={tab} results={results} onChoose={choose} />
        )}
      </div>
      <div className="flex min-h-0 flex-1 flex-col overflow-y-auto overscroll-contain px-2 pb-2">
        <SearchOutcome
          teamId={teamId}
          search={search}
          results={results}
          tab={tab}
          onChooseTab={choose}
          onOpened={leave}
        />
      </div>
    </section>
  );
}
