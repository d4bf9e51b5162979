/**
 * Finds rows by key. Only rows that somebody asked for or that were on screen are remembered, so that neither
 * opening a list nor putting older rows in front costs more when it is long.
 */
export class KeyIndex<T> {
  private items: readonly T[] = [];
  /** -1 for a key that the list doesn't have now. */
  private readonly known = new Map<string, number>();

  constructor(private readonly keyOf: (item: T) => string) {}

  /** -1 when absent; the last row when several share the key. */
  indexOf(key: string): number {
    const known = this.known.get(key);
    if (known !== undefined) return known;
    const found = this.items.findLastIndex((item) => this.keyOf(item) === key);
    this.known.set(key, found);
    return found;
  }

  remember(startIndex: number, endIndex: number): void {
    for (let index = startIndex; index <= endIndex; index++) {
      const item = this.items[index];
      if (item !== undefined) this.known.set(this.keyOf(item), index);
    }
  }

  *knownRows(): Iterable<number> {
    for (const index of this.known.values()) if (index >= 0) yield index;
  }

  update(items: readonly T[]): void {
    const before = this.items;
    this.items = items;
    if (this.known.size === 0) return;

    const shorter = Math.min(before.length, items.length);
    let head = 0;
    while (head < shorter && this.isSame(before[head], items[head])) head++;
    let tail = 0;
    while (tail < shorter - head && this.isSame(before.at(-1 - tail), items.at(-1 - tail))) tail++;

    const tailStart = before.length - tail;
    const moved = items.length - before.length;
    for (const [key, index] of this.known) {
      if (index >= tailStart) this.known.set(key, index + moved);
      else if (index >= head) this.known.set(key, -1);
    }
    for (let index = head; index < items.length - tail; index++) {
      const item = items[index];
      const key = item === undefined ? "" : this.keyOf(item);
      if (this.known.has(key)) this.known.set(key, index);
    }
  }

  private isSame(a: T | undefined, b: T | undefined): boolean {
    return a === b || (a !== undefined && b !== undefined && this.keyOf(a) === this.keyOf(b));
  }
}
