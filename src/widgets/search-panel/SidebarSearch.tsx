import { Search } from "lucide-react";
import { Activity, type ReactNode, useEffect, useLayoutEffect, useRef } from "react";
import { useSearchPanelStore } from "@/features/search/searchPanelStore";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { loadAfterStart, useLaterPart } from "@/shared/lib/react/afterStart";
import { CHAT_HEADER_SEARCH_FIELD_CLASS } from "@/shared/ui/chatStyles";

const searchPanel = loadAfterStart(() => import("./SearchPanel"));

const BUTTON_ID = "open-search";

/** The sidebar, and in its place the search while that is open. */
export function SidebarSearch({ teamId, children }: { teamId: string | null; children: ReactNode }) {
  const isOpen = useSearchPanelStore((state) => state.isSearchOpen) && teamId !== null;
  const panel = useLaterPart(searchPanel, isOpen);
  const SearchPanel = isOpen && panel?.default;

  const opener = useRef<Element | null>(null);
  // Before the field takes the focus.
  useLayoutEffect(() => {
    if (isOpen) opener.current = document.activeElement;
  }, [isOpen]);
  useEffect(() => {
    if (isOpen || !opener.current) return;
    // Whoever closes the search goes on from where it was opened, or else from its button.
    for (const next of [opener.current, document.getElementById(BUTTON_ID)]) {
      if (document.activeElement === document.body && next instanceof HTMLElement) next.focus();
    }
    opener.current = null;
  }, [isOpen]);

  return (
    <>
      <Activity mode={SearchPanel ? "hidden" : "visible"}>{children}</Activity>
      {SearchPanel && <SearchPanel teamId={teamId} />}
    </>
  );
}

/** Looks like the field that takes its place. */
export function SidebarSearchButton() {
  const { t } = useI18n();
  return (
    <button
      type="button"
      id={BUTTON_ID}
      onClick={() => useSearchPanelStore.getState().openSearch()}
      className={`${CHAT_HEADER_SEARCH_FIELD_CLASS} transition-colors duration-hover hover:bg-card dark:hover:bg-accent-strong`}
    >
      <Search aria-hidden className="size-4" />
      {t("Поиск")}
    </button>
  );
}
