const UNKNOWN = -1;

export interface HeightIndexOptions {
  length: number;
  /** Names the size of a row: it changes whenever the row may have another height. */
  keyAt: (index: number) => string;
  /** Names the row itself: until its new height is known, the last one is the best guess. */
  rowAt?: (index: number) => string;
  defaultSize: number;
}

/**
 * Knows where each row of a long list starts. Sizes are remembered by height key, so they outlive rows that
 * move; offsets are summed up only as far as somebody asks.
 */
export class HeightIndex {
  private length: number;
  private keyAt: (index: number) => string;
  private defaultSize: number;
  private readonly rowAt: (index: number) => string;
  private readonly measured = new Map<string, number>();
  private readonly lastSizes = new Map<string, number>();
  /** What is known of each row's size, so that summing up touches neither keys nor maps. */
  private sizes: Float64Array;
  /** Rows whose size is the one that they had with another content. */
  private readonly guessed = new Set<number>();
  /** Where each row starts; valid up to and including `cleanFrontier`. */
  private offsets: Float64Array;
  private cleanFrontier = -1;

  constructor({ length, keyAt, rowAt = keyAt, defaultSize }: HeightIndexOptions) {
    this.length = length;
    this.keyAt = keyAt;
    this.rowAt = rowAt;
    this.defaultSize = defaultSize;
    this.offsets = new Float64Array(Math.max(1, length + 1));
    this.sizes = new Float64Array(this.offsets.length).fill(UNKNOWN);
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

  /** `candidates`: the rows that can have a measurement, where the caller knows them; else all are looked up. */
  setItems(length: number, keyAt: (index: number) => string, candidates?: Iterable<number>): void {
    this.length = length;
    this.keyAt = keyAt;
    this.ensureCapacity(length + 1);
    this.cleanFrontier = -1;
    this.sizes.fill(UNKNOWN, 0, length);
    this.guessed.clear();
    if (this.measured.size === 0) return;
    for (const index of candidates ?? Array(length).keys()) {
      const size = this.measured.get(keyAt(index));
      this.sizes[index] = size ?? this.lastSizes.get(this.rowAt(index)) ?? UNKNOWN;
      if (size === undefined) this.guessed.add(index);
    }
  }

  setDefaultSize(size: number): void {
    if (size === this.defaultSize) return;
    this.defaultSize = size;
    this.cleanFrontier = -1;
  }

  measure(index: number, size: number): void {
    const key = this.keyAt(index);
    if (this.measured.get(key) === size && this.sizes[index] === size) return;
    this.measured.set(key, size);
    this.lastSizes.set(this.rowAt(index), size);
    this.sizes[index] = size;
    this.guessed.delete(index);
    this.cleanFrontier = Math.min(this.cleanFrontier, index);
  }

  sizeAt(index: number): number {
    const size = this.sizes[index] ?? UNKNOWN;
    return size === UNKNOWN ? this.defaultSize : size;
  }

  isMeasured(index: number): boolean {
    return this.isKnown(index) && !this.guessed.has(index);
  }

  /** Whether the row had any height yet, be it with another content. */
  isKnown(index: number): boolean {
    return (this.sizes[index] ?? UNKNOWN) !== UNKNOWN;
  }

  /** The start of a row; `offsetOf(count)` is the height of the whole list. */
  offsetOf(index: number): number {
    if (index > this.cleanFrontier) this.extendTo(index);
    return this.offsets[index] ?? 0;
  }

  totalSize(): number {
    return this.offsetOf(this.length);
  }

  /** The last row that starts at or above `offset`. */
  indexAt(offset: number): number {
    let low = 0;
    let high = this.length - 1;
    let found = 0;
    while (low <= high) {
      const middle = (low + high) >> 1;
      if (this.offsetOf(middle) <= offset) {
        found = middle;
        low = middle + 1;
      } else {
        high = middle - 1;
      }
    }
    return found;
  }

  private extendTo(index: number): void {
    const { sizes, offsets, defaultSize } = this;
    const from = Math.max(0, this.cleanFrontier);
    let total = from === 0 ? 0 : (offsets[from] ?? 0);
    offsets[from] = total;
    for (let row = from; row < index; row++) {
      const size = sizes[row] ?? UNKNOWN;
      total += size === UNKNOWN ? defaultSize : size;
      offsets[row + 1] = total;
    }
    this.cleanFrontier = index;
  }

  private ensureCapacity(needed: number): void {
    let capacity = this.offsets.length;
    if (capacity >= needed) return;
    while (capacity < needed) capacity *= 2;
    const { offsets, sizes } = this;
    this.offsets = new Float64Array(capacity);
    this.offsets.set(offsets);
    this.sizes = new Float64Array(capacity);
    this.sizes.set(sizes);
  }
}

export function medianOf(numbers: readonly number[]): number {
  const sorted = [...numbers].sort((a, b) => a - b);
  const middle = sorted.length >> 1;
  const upper = sorted[middle] ?? 0;
  return sorted.length % 2 === 1 ? upper : (upper + (sorted[middle - 1] ?? 0)) / 2;
}
