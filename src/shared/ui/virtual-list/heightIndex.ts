export interface HeightIndexOptions {
  length: number;
  /** Names the size of a row: it changes whenever the row may have another height. */
  keyAt: (index: number) => string;
  /** Names the row itself: until its new height is known, the last one is the best guess. */
  rowAt?: (index: number) => string;
  defaultSize: number;
  sizes?: RowSizes | undefined;
}

/** What rows have measured. It may outlive the list, for the next one with the same rows. */
export class RowSizes {
  readonly byHeightKey = new Map<string, number>();
  /** The last size of each row, whatever it held. */
  readonly byRow = new Map<string, number>();
}

interface KnownRow {
  readonly index: number;
  readonly size: number;
  /** The size is the one that the row had with another content. */
  readonly isGuessed: boolean;
  /** The sum of the sizes of the known rows up to and including this one. */
  sum: number;
}

/**
 * Knows where each row of a long list starts. Sizes are remembered by height key, so they outlive rows that
 * move. Rows that were never drawn all have the default size and are only counted, so neither time nor memory
 * grows with them.
 */
export class HeightIndex {
  private length: number;
  private keyAt: (index: number) => string;
  private defaultSize: number;
  private readonly rowAt: (index: number) => string;
  private readonly measured: Map<string, number>;
  private readonly lastSizes: Map<string, number>;
  /** In the order of the list. */
  private known: KnownRow[] = [];
  /** So many of them have a valid `sum`; the rest is summed up when somebody asks. */
  private cleanFrontier = 0;

  constructor({ length, keyAt, rowAt = keyAt, defaultSize, sizes = new RowSizes() }: HeightIndexOptions) {
    this.measured = sizes.byHeightKey;
    this.lastSizes = sizes.byRow;
    this.length = length;
    this.keyAt = keyAt;
    this.rowAt = rowAt;
    this.defaultSize = defaultSize;
  }

  get count(): number {
    return this.length;
  }

  get sampleCount(): number {
    return this.measured.size;
  }

  medianMeasured(): number {
    return medianOf([...this.measured.values()]);
  }

  /** `candidates`: the rows that can have a measurement. */
  setItems(length: number, keyAt: (index: number) => string, candidates: Iterable<number>): void {
    this.length = length;
    this.keyAt = keyAt;
    this.known = [];
    this.cleanFrontier = 0;
    for (const index of Uint32Array.from(candidates).sort()) {
      const measured = this.measured.get(keyAt(index));
      const size = measured ?? this.lastSizes.get(this.rowAt(index));
      if (size !== undefined) this.known.push({ index, size, isGuessed: measured === undefined, sum: 0 });
    }
  }

  setDefaultSize(size: number): void {
    this.defaultSize = size;
  }

  measure(index: number, size: number): void {
    const key = this.keyAt(index);
    const row = this.knownAt(index);
    if (row?.size === size && this.measured.get(key) === size) return;
    this.measured.set(key, size);
    this.lastSizes.set(this.rowAt(index), size);
    const place = this.knownBefore(index);
    this.known.splice(place, row ? 1 : 0, { index, size, isGuessed: false, sum: 0 });
    this.cleanFrontier = Math.min(this.cleanFrontier, place);
  }

  sizeAt(index: number): number {
    return this.knownAt(index)?.size ?? this.defaultSize;
  }

  isMeasured(index: number): boolean {
    return this.knownAt(index)?.isGuessed === false;
  }

  /** Whether the row had any height yet, be it with another content. */
  isKnown(index: number): boolean {
    return this.knownAt(index) !== undefined;
  }

  /** The start of a row; `offsetOf(count)` is the height of the whole list. */
  offsetOf(index: number): number {
    const { known } = this;
    const count = this.knownBefore(index);
    for (; this.cleanFrontier < count; this.cleanFrontier++) {
      const row = known[this.cleanFrontier];
      if (row) row.sum = this.sumOfFirst(this.cleanFrontier) + row.size;
    }
    return this.sumOfFirst(count) + (index - count) * this.defaultSize;
  }

  totalSize(): number {
    return this.offsetOf(this.length);
  }

  /** The last row that starts at or above `offset`. */
  indexAt(offset: number): number {
    return Math.max(0, countWhile(this.length, (index) => this.offsetOf(index) <= offset) - 1);
  }

  private sumOfFirst(count: number): number {
    return count === 0 ? 0 : (this.known[count - 1]?.sum ?? 0);
  }

  private knownBefore(index: number): number {
    return countWhile(this.known.length, (place) => (this.known[place]?.index ?? index) < index);
  }

  private knownAt(index: number): KnownRow | undefined {
    const row = this.known[this.knownBefore(index)];
    return row?.index === index ? row : undefined;
  }
}

/** For how many of the numbers from 0 on a test holds; once it has failed, it must go on failing. */
function countWhile(length: number, holds: (index: number) => boolean): number {
  let low = 0;
  let high = length;
  while (low < high) {
    const middle = (low + high) >> 1;
    if (holds(middle)) low = middle + 1;
    else high = middle;
  }
  return low;
}

export function medianOf(numbers: readonly number[]): number {
  const sorted = [...numbers].sort((a, b) => a - b);
  const middle = sorted.length >> 1;
  const upper = sorted[middle] ?? 0;
  return sorted.length % 2 === 1 ? upper : (upper + (sorted[middle - 1] ?? 0)) / 2;
}
