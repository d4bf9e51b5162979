import { Search } from "lucide-react";
import { Activity, type ReactNode, useEffect, useLayoutEffect, useRef } from "react";
import { useLocation } from "react-router";
import { endSearch, useSearchPanelStore } from "@/features/search/searchPanelStore";
import { useTeamSearchStore, useTypedQueryText } from "@/features/search/teamSearchStore";
import { offers } from "@/shared/config/contours";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { lazyAfterStart, loadAfterStart, useLaterPart } from "@/shared/lib/react/afterStart";
import { CHAT_HEADER_SEARCH_FIELD_CLASS } from "@/shared/ui/chatStyles";
import { SEARCH_BUTTON_ID } from "./useFocusAfterSearch";

const searchPanel = loadAfterStart(() => import("./SearchPanel"));
const SidebarSearchField = lazyAfterStart(
  () => import("./SidebarSearchField"),
  (props) => <FieldToCome {...props} />,
);
const SearchResultsPane = lazyAfterStart(() => import("./SearchResultsPane"));

/** Where people have several workspaces the list stays, and what is found lies over the page. */
const isOverPage = () => offers("workspaces");

interface SearchPlaceProps {
  teamId: string | null;
  children: ReactNode;
}

/** The sidebar, and in its place the search while that is open. */
export function SidebarSearch({ teamId, children }: SearchPlaceProps) {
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

/** The page beside the sidebar. Under what was found a chat must neither count as read nor be written into. */
export function SearchOverPage({ teamId, children }: SearchPlaceProps) {
  const isOpen = useSearchPanelStore((state) => state.isSearchOpen) && teamId !== null && isOverPage();
  const hasQuery = useTypedQueryText(teamId).trim() !== "";
  const hasPane = useLaterPart(SearchResultsPane.part, isOpen) !== undefined;

  return (
    <>
      <Activity mode={isOpen && hasQuery && hasPane ? "hidden" : "visible"}>{children}</Activity>
      {isOpen && <ResultsOverPage teamId={teamId} />}
    </>
  );
}

/** Whatever leads to another page ends the search: who goes there wants to see it. */
function ResultsOverPage({ teamId }: { teamId: string }) {
  const { key } = useLocation();
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs for each page
  useLayoutEffect(() => {
    // Not the router's: a page that was chosen before the search may still be loading.
    const openedAt = history.state?.key;
    return () => {
      if (history.state?.key !== openedAt) endSearch();
    };
  }, [key]);
  return <SearchResultsPane teamId={teamId} onLeave={useSearchPanelStore.getState().closeSearch} />;
}

/** Looks like the field that takes its place. */
export function SidebarSearchButton({ teamId }: { teamId: string }) {
  const { t } = useI18n();
  const isOpen = useSearchPanelStore((state) => state.isSearchOpen);
  if (isOpen && isOverPage()) return <SidebarSearchField teamId={teamId} />;
  if (isOpen && !searchPanel.current) return <FieldToCome teamId={teamId} />;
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

/** Until the search is loaded: else what is to be looked for would be written into the open chat, and sent. */
function FieldToCome({ teamId }: { teamId: string }) {
  const { t } = useI18n();
  const query = useTypedQueryText(teamId);
  const input = useRef<HTMLInputElement>(null);
  useEffect(() => input.current?.focus(), []);
  return (
    <search className="flex min-w-0 flex-1">
      <input
        ref={input}
        type="search"
        value={query}
        aria-label={t("Поиск")}
        onChange={(event) => useTeamSearchStore.getState().setQuery(teamId, event.target.value)}
        onKeyDown={({ key }) => key === "Escape" && endSearch()}
        className={CHAT_HEADER_SEARCH_FIELD_CLASS}
      />
    </search>
  );
}
