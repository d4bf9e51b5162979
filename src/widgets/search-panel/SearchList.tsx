import { useEffect, useEffectEvent } from "react";
import type { SearchHit, SearchResults } from "@/features/search/records";
import { SEARCH_LISTBOX_ID, useTeamSearchStore } from "@/features/search/teamSearchStore";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { MoreHitsBelow } from "./MoreHitsBelow";
import { SearchHitRow } from "./SearchHitRow";
import { SearchOption } from "./SearchOption";
import { GROUP_TYPES, type SearchTab, searchGroupLabels, searchSections } from "./searchSections";
import { useMoreHits } from "./useMoreHits";
import { useOpenHit } from "./useOpenHit";
import { useSearchPlace } from "./useSearchPlace";

interface SearchListProps {
  teamId: string;
  query: string;
  /** The conversation that is searched alone. */
  threadId?: string;
  results: SearchResults;
  /** What the service has sent of them; undefined while it is still that for the query before. */
  answer: SearchResults | undefined;
  tab: SearchTab;
  onChooseTab: (tab: SearchTab) => void;
  /** One of them is on the screen. */
  onOpened?: () => void;
}

export function SearchList({
  teamId,
  query,
  threadId,
  results,
  answer,
  tab,
  onChooseTab,
  onOpened,
}: SearchListProps) {
  const { t } = useI18n();
  const placeOf = useSearchPlace(teamId);
  const opener = useOpenHit(query);
  const more = useMoreHits({
    teamId,
    query,
    threadId,
    types: tab === "all" ? [] : GROUP_TYPES[tab],
    results: answer,
  });
  const labels = searchGroupLabels(t);

  const open = async (hit: SearchHit) => {
    if (!opener.canOpen(hit)) return;
    await opener.open(hit);
    onOpened?.();
  };

  /** What Enter does on each row. */
  const rows: (() => void)[] = [];
  const addRow = (onOpen: () => void) => ({ index: rows.push(onOpen) - 1, onOpen });
  const groups = searchSections(results, tab, more.pages).map(({ group, total, hits }) => (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset can't stand in a list of options
    <div key={group} role="group" aria-label={`${labels[group]}, ${total}`} className="pb-2">
      {tab === "all" && (
        <div
          aria-hidden
          className="flex h-7 items-center gap-1.5 px-2 font-medium text-muted-foreground text-xs"
        >
          {labels[group]}
          <span className="text-faint-foreground">{total}</span>
        </div>
      )}
      {hits.map((hit) => (
        <SearchHitRow
          key={hit.key}
          hit={hit}
          query={query}
          place={placeOf(hit)}
          isActive={opener.isActive(hit)}
          isDisabled={!opener.canOpen(hit) || opener.pendingKey === hit.key}
          {...addRow(() => void open(hit))}
        />
      ))}
      {tab === "all" && total > hits.length && (
        <SearchOption {...addRow(() => onChooseTab(group))} className="h-8 font-medium text-primary text-xs">
          {t("Показать все")} · {total}
        </SearchOption>
      )}
    </div>
  ));

  const rowCount = rows.length;
  useEffect(() => useTeamSearchStore.getState().setRowCount(rowCount), [rowCount]);
  useEffect(() => () => useTeamSearchStore.getState().setRowCount(0), []);
  const openHighlighted = useEffectEvent(() => rows[useTeamSearchStore.getState().highlightedIndex]?.());
  useEffect(
    () =>
      useTeamSearchStore.subscribe((now, before) => {
        if (now.openRequests !== before.openRequests) openHighlighted();
      }),
    [],
  );

  return (
    <>
      <div role="listbox" id={SEARCH_LISTBOX_ID} aria-label={t("Результаты поиска")}>
        {groups}
      </div>
      <MoreHitsBelow {...more} />
    </>
  );
}
