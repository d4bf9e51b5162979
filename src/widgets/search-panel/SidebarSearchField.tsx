import { useSearchPanelStore } from "@/features/search/searchPanelStore";
import { useTeamSearchStore, useTypedQueryText } from "@/features/search/teamSearchStore";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { RecentSearches } from "./RecentSearches";
import { SearchField } from "./SearchField";

/** Above the list, which stays: what is found lies over the page. */
export default function SidebarSearchField({ teamId }: { teamId: string }) {
  const { t } = useI18n();
  const isEmpty = useTypedQueryText(teamId).trim() === "";
  const { clearSearchScope, closeSearch } = useSearchPanelStore.getState();
  /** The results went away with the first one that was opened, which may have led into a chat. */
  const showAgain = (query: string) => {
    clearSearchScope();
    useTeamSearchStore.getState().setQuery(teamId, query);
  };
  return (
    <search aria-label={t("Поиск")} className="group/search relative flex min-w-0 flex-1 items-center gap-2">
      <SearchField teamId={teamId} onClose={closeSearch} />
      {isEmpty && (
        <div className="absolute inset-x-0 top-full z-floating mt-1 rounded-xl border bg-popover p-1.5 shadow-popover empty:hidden group-not-focus-within/search:hidden">
          <RecentSearches onPick={showAgain} />
        </div>
      )}
    </search>
  );
}
