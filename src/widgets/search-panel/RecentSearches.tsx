import { History, X } from "lucide-react";
import { clearRecentSearches, removeRecentSearch, useRecentSearches } from "@/features/search/recentSearches";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { keepFocus } from "./SearchField";

/** Leaves the focus in the search field. */
export function RecentSearches({ onPick }: { onPick: (query: string) => void }) {
  const { t } = useI18n();
  const queries = useRecentSearches();
  if (queries.length === 0) return null;
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: only keeps the focus where it is
    <div onMouseDown={keepFocus}>
      <div className="flex h-8 items-center justify-between ps-2">
        <h2 className="font-medium text-muted-foreground text-xs">{t("Недавние запросы")}</h2>
        <button
          type="button"
          onClick={clearRecentSearches}
          className="rounded-md px-2 py-1 text-primary text-xs outline-none hover:bg-accent focus-visible:focus-ring"
        >
          {t("Очистить")}
        </button>
      </div>
      <ul>
        {queries.map((query) => (
          <li key={query} className="group/row relative flex items-center">
            <button
              type="button"
              onClick={({ currentTarget }) => {
                // A key that was pressed here has taken it away.
                currentTarget.closest("search")?.querySelector("input")?.focus();
                onPick(query);
              }}
              className="flex h-9 min-w-0 flex-1 items-center gap-2.5 rounded-lg px-2 pe-9 text-start text-sm outline-none hover:bg-accent focus-visible:focus-ring"
            >
              <History aria-hidden className="size-4 shrink-0 text-faint-foreground" />
              <span className="truncate">{query}</span>
            </button>
            <button
              type="button"
              aria-label={t("Убрать «{{query}}» из недавних", { query })}
              onClick={() => removeRecentSearch(query)}
              className="absolute end-1.5 flex size-6 items-center justify-center rounded-full row-action text-muted-foreground outline-none hover:bg-accent-strong hover:text-foreground focus-visible:focus-ring"
            >
              <X aria-hidden className="size-3.5" />
            </button>
          </li>
        ))}
      </ul>
    </div>
  );
}
