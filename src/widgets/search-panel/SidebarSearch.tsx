import { Search } from "lucide-react";
import { Activity, type ReactNode } from "react";
import { useSearchPanelStore } from "@/features/search/searchPanelStore";
import { offers } from "@/shared/config/contours";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { lazyAfterStart, loadAfterStart, useLaterPart } from "@/shared/lib/react/afterStart";
import { CHAT_HEADER_SEARCH_FIELD_CLASS } from "@/shared/ui/chatStyles";
import { SEARCH_BUTTON_ID } from "./useFocusAfterSearch";

const searchPanel = loadAfterStart(() => import("./SearchPanel"));
const SidebarSearchField = lazyAfterStart(() => import("./SidebarSearchField"));
const SearchResultsPane = lazyAfterStart(() => import("./SearchResultsPane"));

/** Where people have several workspaces the list stays, and what is found lies over the page. */
const isOverPage = () => offers("workspaces");

/** The sidebar, and in its place the search while that is open. */
export function SidebarSearch({ teamId, children }: { teamId: string | null; children: ReactNode }) {
  const isOpen = useSearchPanelStore((state) => state.isSearchOpen) && teamId !== null && !isOverPage();
  const panel = useLaterPart(searchPanel, isOpen);
  const SearchPanel = isOpen && panel?.default;

  return (
    <>
      <Activity mode={SearchPanel ? "hidden" : "visible"}>{children}</Activity>
      {SearchPanel && <SearchPanel teamId={teamId} />}
    </>
  );
}

/** For the page beside the sidebar. */
export function SearchOverPage({ teamId }: { teamId: string }) {
  const { isSearchOpen, closeSearch } = useSearchPanelStore();
  return isSearchOpen && isOverPage() && <SearchResultsPane teamId={teamId} onLeave={closeSearch} />;
}

/** Looks like the field that takes its place. */
export function SidebarSearchButton({ teamId }: { teamId: string }) {
  const { t } = useI18n();
  const isOpen = useSearchPanelStore((state) => state.isSearchOpen);
  if (isOpen && isOverPage()) return <SidebarSearchField teamId={teamId} />;
  return (
    <button
      type="button"
      id={SEARCH_BUTTON_ID}
      // Whoever closes the search is back where he was writing.
      onMouseDown={(event) => event.preventDefault()}
      onClick={() => useSearchPanelStore.getState().openSearch()}
      className={`${CHAT_HEADER_SEARCH_FIELD_CLASS} transition-colors duration-hover hover:bg-card dark:hover:bg-accent-strong`}
    >
      <Search aria-hidden className="size-4" />
      {t("Поиск")}
    </button>
  );
}
