/** Deals the items out to the shortest column each, in their order. */
export function splitIntoColumns<Item>(
  items: readonly Item[],
  count: number,
  /** Width by height. */
  ratioOf: (item: Item) => number,
): Item[][] {
  const columns = Array.from({ length: count }, (): { height: number; items: Item[] } => ({
    height: 0,
    items: [],
  }));
  for (const item of items) {
    const shortest = columns.reduce((best, column) => (column.height < best.height ? column : best));
    shortest.items.push(item);
    shortest.height += 1 / ratioOf(item);
  }
  return columns.map(({ items }) => items);
}
