import type { SearchHit, SearchResults, SearchType } from "@/features/search/records";
import { offers } from "@/shared/config/contours";
import type { translate } from "@/shared/lib/i18n/translate";

/** What is found is shown in groups, in this order. */
const SEARCH_GROUPS = ["people", "chats", "streams", "messages", "files", "threads", "apps"] as const;

export type SearchGroup = (typeof SEARCH_GROUPS)[number];
export type SearchTab = "all" | SearchGroup;

export const GROUP_TYPES: Record<SearchGroup, readonly SearchType[]> = {
  people: ["users"],
  chats: ["chats"],
  streams: ["streams"],
  messages: ["chat_messages", "comments"],
  files: ["attachments"],
  threads: ["threads"],
  apps: ["installations"],
};

/** Where the service finds less, nobody looks for files and apps, and all chats stand in one group. */
export const searchableGroups = (): readonly SearchGroup[] =>
  offers("wideSearch") ? SEARCH_GROUPS : ["people", "streams", "messages", "threads"];

/** How many rows of a group stand among the others. */
const PREVIEW_SIZE = 3;

export const searchGroupLabels = (t: typeof translate): Record<SearchGroup, string> => ({
  people: t("Люди"),
  chats: t("Чаты"),
  streams: t("Команды"),
  messages: t("Сообщения"),
  files: t("Файлы"),
  threads: t("Чаты"),
  apps: t("Приложения"),
});

/** The service also counts what can't be listed here: as far as that is known, it is left out. */
export function searchGroupTotal(results: SearchResults | undefined, group: SearchGroup): number {
  let total = 0;
  let listed = 0;
  for (const type of GROUP_TYPES[group]) {
    const page = results?.pages[type];
    if (!page) continue;
    const openable = openableHits(results, type, page.hits).length;
    total += page.total - page.receivedCount + openable;
    listed += openable;
  }
  return listed > 0 ? total : 0;
}

export const searchTotal = (results: SearchResults): number =>
  SEARCH_GROUPS.reduce((sum, group) => sum + searchGroupTotal(results, group), 0);

/** Nobody is left with an empty tab while there is something in the others. */
export const resolveSearchTab = (requested: SearchTab, results: SearchResults | undefined): SearchTab =>
  requested !== "all" && searchGroupTotal(results, requested) > 0 ? requested : "all";

export interface SearchSection {
  group: SearchGroup;
  total: number;
  hits: SearchHit[];
}

/** One page more of what is listed alone. */
export interface MoreHits {
  type: SearchType;
  hits: SearchHit[];
  receivedCount: number;
  hasMore: boolean;
}

export function searchSections(
  results: SearchResults,
  tab: SearchTab,
  more: readonly MoreHits[] = [],
): SearchSection[] {
  const groups = tab === "all" ? SEARCH_GROUPS : [tab];
  return groups
    .map((group) => {
      const first = GROUP_TYPES[group].map((type) =>
        openableHits(results, type, results.pages[type]?.hits ?? []),
      );
      const next = more.map(({ type, hits }) => openableHits(results, type, hits));
      // What comes later stands below what is being read already, which it may repeat.
      const hits =
        tab === "all"
          ? interleaveSearchHits(first, PREVIEW_SIZE)
          : withoutRepeated([...first, ...next].flat());
      return { group, total: searchGroupTotal(results, group), hits };
    })
    .filter(({ hits }) => hits.length > 0);
}

function withoutRepeated(hits: readonly SearchHit[]): SearchHit[] {
  const shown = new Set<string>();
  return hits.filter(({ key }) => !shown.has(key) && shown.add(key));
}

function openableHits({ pages }: SearchResults, type: SearchType, hits: readonly SearchHit[]): SearchHit[] {
  return hits.filter(({ kind, path, streamId }) => {
    // Chats without a stream stand among the chats already.
    if (type === "threads" && pages.chats && streamId === null) return false;
    return path !== null || kind === "person";
  });
}

/** Gives each list a place in turn, and shows what has one list by list. */
export function interleaveSearchHits<Item>(lists: readonly (readonly Item[])[], limit: number): Item[] {
  const counts = lists.map(() => 0);
  let free = Math.min(
    limit,
    lists.reduce((sum, { length }) => sum + length, 0),
  );
  for (let turn = 0; free > 0; turn = (turn + 1) % lists.length) {
    const count = counts[turn] ?? 0;
    if (count >= (lists[turn]?.length ?? 0)) continue;
    counts[turn] = count + 1;
    free -= 1;
  }
  return lists.flatMap((list, index) => list.slice(0, counts[index]));
}

/** What to ask for next; null when everything of these types is there. */
export function nextSearchPage(
  results: SearchResults,
  types: readonly SearchType[],
  more: readonly MoreHits[],
): { type: SearchType; offset: number } | null {
  for (const type of types) {
    const pages = [results.pages[type], ...more.filter((page) => page.type === type)];
    if (!pages.at(-1)?.hasMore) continue;
    return { type, offset: pages.reduce((sum, page) => sum + (page?.receivedCount ?? 0), 0) };
  }
  return null;
}
