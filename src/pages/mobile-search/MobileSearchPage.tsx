import { History } from "lucide-react";
import { useLayoutEffect } from "react";
import { Navigate } from "react-router";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { useNoteFoundPages } from "@/features/search/foundPages";
import { useSearchPanelStore } from "@/features/search/searchPanelStore";
import { useTeamSearchStore, useTypedQueryText } from "@/features/search/teamSearchStore";
import { offers } from "@/shared/config/contours";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { homePath } from "@/shared/lib/routes/paths";
import { MobilePageHeader } from "@/shared/ui/MobilePageHeader";
import { Chip } from "@/shared/ui/pickers/Chip";
import { SEARCH_SECTIONS, searchSectionLabels } from "@/shared/ui/placeholders/searchSections";
import { SearchField } from "@/widgets/search-panel/SearchField";
import { MobileSearchResults } from "./MobileSearchResults";
import { ResultRow, ResultSection } from "./ResultSection";
import { useRecentQueries } from "./recentQueries";
import { useResultsPlace } from "./useResultsPlace";

/** Wide layouts search beside their pages. */
export default function MobileSearchPage() {
  const teamId = useActiveWorkspaceId();
  const isMobile = useIsMobileLayout();
  const hasQuery = useTypedQueryText(teamId) !== "";
  useLayoutEffect(() => {
    // A phone that is turned on its side goes on searching.
    if (!isMobile && hasQuery) useSearchPanelStore.getState().openSearchIn(null);
  }, [isMobile, hasQuery]);
  if (!isMobile) return <Navigate replace to={homePath()} />;
  return teamId && <SearchPage teamId={teamId} />;
}

function SearchPage({ teamId }: { teamId: string }) {
  const { t } = useI18n();
  const query = useTypedQueryText(teamId).trim();
  useNoteFoundPages(teamId);
  const recent = useRecentQueries();
  const { scroller, shownAlone, showAlone, ...people } = useResultsPlace(query);
  const labels = searchSectionLabels(t);
  return (
    <search aria-label={t("Поиск")} className="flex h-full flex-col bg-background">
      {/* Where people have several workspaces, no bar below leads out. */}
      <MobilePageHeader title={t("Поиск")} showBack={offers("workspaces")} backTo={homePath()} />
      <form
        className="flex px-3 pt-1"
        onSubmit={(event) => {
          event.preventDefault();
          recent.remember(query);
          // The keyboard would go on hiding half of the results.
          event.currentTarget.querySelector("input")?.blur();
        }}
      >
        <SearchField teamId={teamId} className="h-11 text-base" />
      </form>
      {/* biome-ignore lint/a11y/useSemanticElements: a fieldset holds fields, this says what is listed */}
      <div
        role="group"
        aria-label={t("Что показать")}
        className="no-scrollbar flex shrink-0 gap-1.5 overflow-x-auto px-3 py-2"
      >
        {SEARCH_SECTIONS.map((section) => (
          <Chip
            key={section}
            label={labels[section]}
            isActive={shownAlone === null || shownAlone === section}
            onSelect={() => showAlone(shownAlone === section ? null : section)}
            className="before:absolute before:-inset-y-2.5 before:inset-x-0"
          />
        ))}
      </div>
      <div
        {...scroller}
        className="min-h-0 flex-1 overflow-y-auto rounded-t-2xl bg-card px-2 pt-2 pb-[calc(84px+env(safe-area-inset-bottom))]"
      >
        {query ? (
          <MobileSearchResults
            teamId={teamId}
            query={query}
            shownAlone={shownAlone}
            onShowAlone={showAlone}
            {...people}
          />
        ) : (
          <RecentList
            {...recent}
            onPick={(picked) => useTeamSearchStore.getState().setQuery(teamId, picked)}
          />
        )}
      </div>
    </search>
  );
}

interface RecentListProps extends Pick<ReturnType<typeof useRecentQueries>, "queries" | "clear"> {
  onPick: (query: string) => void;
}

function RecentList({ queries, clear, onPick }: RecentListProps) {
  const { t } = useI18n();
  if (queries.length === 0) {
    return <p className="px-4 py-12 text-center text-muted-foreground text-sm">{t("Введите запрос")}</p>;
  }
  return (
    <ResultSection
      title={t("Недавнее")}
      action={
        <button
          type="button"
          onClick={clear}
          className="-my-2 flex h-touch items-center px-2 text-primary text-ui outline-none focus-visible:focus-ring"
        >
          {t("Очистить")}
        </button>
      }
    >
      {queries.map((query) => (
        <ResultRow key={query} icon={<History aria-hidden />} title={query} onClick={() => onPick(query)} />
      ))}
    </ResultSection>
  );
}
