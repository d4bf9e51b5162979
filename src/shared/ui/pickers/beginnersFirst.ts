/**
 * Those of whose words one begins with what is typed come before those who only contain it. The command list could
 * sort by itself, but would keep that order when the search is emptied.
 */
export function beginnersFirst<Item>(
  items: readonly Item[],
  search: string,
  nameOf: (item: Item) => string,
): Item[] {
  const wanted = ` ${search.trim().toLowerCase()}`;
  const begins = (item: Item) => Number(` ${nameOf(item).toLowerCase()}`.includes(wanted));
  return items.toSorted((a, b) => begins(b) - begins(a));
}
