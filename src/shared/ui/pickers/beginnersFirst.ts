import { foldText } from "@/shared/lib/text/foldText";

/**
 * Those of whose words one begins with what is typed come before those who only contain it. The command list could
 * sort by itself, but would keep that order when the search is emptied.
 */
export function beginnersFirst<Item>(
  items: readonly Item[],
  search: string,
  nameOf: (item: Item) => string,
): Item[] {
  const wanted = ` ${foldText(search.trim())}`;
  const begins = (item: Item) => Number(` ${foldText(nameOf(item))}`.includes(wanted));
  return items.toSorted((a, b) => begins(b) - begins(a));
}
