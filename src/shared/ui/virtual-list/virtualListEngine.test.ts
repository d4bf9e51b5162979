import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { HeightIndex, medianOf } from "./heightIndex";
import { KeyIndex } from "./keyIndex";
import { ScrollJumpScheduler } from "./scrollJumpScheduler";
import { VirtualListEngine } from "./virtualListEngine";

interface Row {
  id: string;
  height: number;
  isDate?: boolean;
}

const VIEW = 600;

/** Lays rows out like a browser: spacers as the engine says, rows with their real heights. */
class FakePage {
  scrollTop = 0;
  rows: Row[] = [];
  isIOS = false;
  private view = VIEW;
  private seenTop = 0;
  private placed = new Map<string, number>();
  private contentHeight = 0;

  readonly engine = new VirtualListEngine<Row>({
    scrollPort: {
      scrollByRelative: (delta) => this.scrollTo(this.scrollTop + delta),
      getScrollTop: () => this.scrollTop,
      setScrollTop: (top) => this.scrollTo(top),
      getScrollHeight: () => this.contentHeight,
      getRoomBelow: () => this.toEnd,
    },
    platform: { isIOSWebKit: () => this.isIOS },
    getItemKey: ({ id }) => id,
    getContentVersion: ({ height }) => String(height),
    isDateSeparator: ({ isDate = false }) => isDate,
  });

  constructor(rows: Row[]) {
    this.engine.setViewport(VIEW, 400);
    this.show(rows);
  }

  /** A slow device takes a while to draw them. */
  show(rows: Row[], drawnWithinMs = 0) {
    this.rows = rows;
    this.engine.setItems(rows);
    vi.advanceTimersByTime(drawnWithinMs);
    this.paint();
  }

  /** The reader scrolls. */
  scroll(delta: number) {
    this.scrollTo(this.scrollTop + delta);
    this.paint();
  }

  /** Its lower edge stays, unless said otherwise. */
  resize(view: number, topMoved = this.view - view) {
    this.view = view;
    this.scrollTo(this.scrollTop);
    this.engine.setViewport(view, 400, topMoved);
    this.paint();
  }

  /** Where a rendered row stands on the screen. */
  top(id: string) {
    return (this.placed.get(id) ?? Number.NaN) - this.scrollTop;
  }

  /** The row that the reader looks at: the first that crosses the top of the view. */
  get read(): string {
    const row = this.rows.find(({ id, height, isDate }) => !isDate && this.top(id) + height > 0);
    return row?.id ?? "";
  }

  get drawnIds(): string[] {
    return [...this.placed.keys()];
  }

  get toEnd() {
    return this.contentHeight - this.view - this.scrollTop;
  }

  paint() {
    this.engine.drawMore();
    let isStill = true;
    for (let pass = 0; pass < 50; pass++) {
      // Browsers tell of it only when all is drawn.
      if (isStill && this.seenTop !== this.scrollTop) {
        this.seenTop = this.scrollTop;
        this.engine.onScroll(this.scrollTop);
      }
      const snapshot = this.engine.getSnapshot();
      this.lay();
      this.engine.applyMeasurements(
        this.rows.filter(({ id }) => this.placed.has(id)).map((row) => [row.id, row.height]),
      );
      this.engine.applyPendingScroll(snapshot.version);
      isStill = this.engine.getSnapshot() === snapshot;
      if (!isStill || this.seenTop !== this.scrollTop) continue;
      vi.advanceTimersByTime(150);
      return;
    }
    throw new Error("The list never stands still.");
  }

  private lay() {
    const { drawn, shift, totalSize } = this.engine.getSnapshot();
    let top = this.engine.offsetOf(drawn.startIndex) - shift;
    this.placed = new Map();
    for (const { id, height } of this.engine.getItems().slice(drawn.startIndex, drawn.endIndex + 1)) {
      this.placed.set(id, top);
      top += height;
    }
    for (const { key, top } of this.engine.persistedOutside(drawn)) this.placed.set(key, top - shift);
    this.contentHeight = top + totalSize - this.engine.offsetOf(drawn.endIndex + 1);
    this.scrollTo(this.scrollTop);
  }

  private scrollTo(top: number) {
    this.scrollTop = Math.min(Math.max(0, top), Math.max(0, this.contentHeight - this.view));
  }
}

/** The same numbers in every run. */
function dice(seed: number) {
  let state = seed;
  return (sides: number) => {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
    return Math.floor((state / 2 ** 32) * sides);
  };
}

let made = 0;
const makeRows = (count: number, roll: (sides: number) => number): Row[] =>
  Array.from({ length: count }, () => ({ id: `r${made++}`, height: 20 + roll(300), isDate: roll(12) === 0 }));

beforeEach(() => void vi.useFakeTimers({ toFake: ["Date"] }));
afterEach(() => void vi.useRealTimers());

describe("a conversation", () => {
  test("opens at its end and stays there while it grows", () => {
    const roll = dice(1);
    const page = new FakePage(makeRows(300, roll));
    for (let n = 0; n < 20; n++) {
      page.show([...makeRows(roll(3), roll), ...page.rows, ...makeRows(roll(4), roll)]);
      expect(page.toEnd).toBe(0);
      expect(page.engine.getSnapshot().atBottom).toBe(true);
    }
  });

  test("lets go of its end at once when a row changes while the view moves up, but only for the reader", () => {
    const page = new FakePage(makeRows(50, dice(2)));
    const isHeldAtEnd = (lastId: string) => {
      page.scrollTop -= 500;
      page.show(page.rows.with(-1, { id: lastId, height: 40 }));
      return page.engine.getSnapshot().atBottom && page.toEnd === 0;
    };
    expect(isHeldAtEnd("last")).toBe(true);
    page.engine.noteSteering();
    expect(isHeldAtEnd("newest")).toBe(false);
  });

  test.each([
    { touch: false, ios: false },
    { touch: true, ios: false },
    { touch: false, ios: true },
  ])("keeps the row that is read where it is, whatever changes around it: %o", ({ touch, ios }) => {
    for (let seed = 1; seed <= 20; seed++) {
      const roll = dice(seed);
      const page = new FakePage(makeRows(400, roll));
      page.isIOS = ios;
      page.engine.setTouchActive(touch);
      page.scroll(-9000);
      for (let change = 0; change < 25; change++) {
        page.scroll(roll(900) - 450);
        const { read } = page;
        const top = page.top(read);
        const kept = page.rows.filter(({ id }) => id === read || roll(100) > 0);
        const resized = kept.map((row) => (roll(20) ? row : { ...row, height: 20 + roll(300) }));
        page.show([...makeRows(roll(60), roll), ...resized, ...makeRows(roll(3), roll)]);
        expect(page.top(read)).toBe(top);
        if (change % 5 === 4) {
          page.engine.setTouchActive(false);
          page.engine.setIdle();
          page.paint();
          expect(page.top(read)).toBe(top);
          expect(page.engine.getSnapshot().shift).toBe(0);
          page.engine.setTouchActive(touch);
        }
      }
    }
  });

  test.each([2000, 60, 40, 20, 0])(
    "stays where it is read when what is above or below changes, %d px above the end",
    (distance) => {
      const page = new FakePage(makeRows(100, dice(11)));
      page.engine.setFollowOutput(false);
      page.scroll(-distance - 40);
      page.scroll(40);
      const { read } = page;
      const top = page.top(read);
      for (const bar of [48, 0, 48, 0]) {
        page.resize(VIEW - bar);
        expect(page.top(read)).toBe(top - bar);
      }
      const { atBottom } = page.engine.getSnapshot();
      expect(atBottom).toBe(distance < 32);
      for (const lines of [72, 0, 300, 0]) {
        page.resize(VIEW - lines, 0);
        expect(page.top(read)).toBe(atBottom ? top - lines : top);
      }
    },
  );

  test("moves nobody who has just left its end when the rows above are lower than they were taken for", () => {
    const page = new FakePage(
      Array.from({ length: 60 }, (_, n) => ({ id: `r${n}`, height: n < 45 ? 20 : 60 })),
    );
    const { read } = page;
    const top = page.top(read);
    page.scroll(-23);
    for (let frame = 0; frame < 10; frame++) page.paint();
    expect(page.top(read)).toBe(top + 23);
  });

  test("shows its end when other rows have taken the place of all that was in view", () => {
    const page = new FakePage(makeRows(100, dice(12)));
    page.scroll(-2000);
    page.show(makeRows(100, dice(13)));
    expect(page.toEnd).toBe(0);
  });

  test("brings any row to its place and holds it there until the reader scrolls", () => {
    const roll = dice(3);
    const page = new FakePage(makeRows(2000, roll));
    for (const [index, align, line] of [
      [40, "start", 0],
      [1500, "center", 0.5],
      [700, "end", 1],
    ] as const) {
      const { id, height } = page.rows[index] ?? { id: "", height: 0 };
      expect(page.engine.scrollToItem(id, align)).toBe(true);
      page.paint();
      expect(page.top(id)).toBe((VIEW - height) * line);
      page.show([...makeRows(50, roll), ...page.rows]);
      expect(page.top(id)).toBe((VIEW - height) * line);
    }
    expect(page.engine.scrollToItem("unknown")).toBe(false);

    page.scroll(-3);
    const { read } = page;
    const top = page.top(read);
    page.show([...makeRows(50, roll), ...page.rows]);
    expect(page.top(read)).toBe(top);
  });

  test("comes back into the middle of a high row that it has not drawn yet", () => {
    const rows = makeRows(300, dice(10)).map((row, index) => ({ ...row, height: index === 90 ? 400 : 60 }));
    const page = new FakePage(rows);
    const { id = "" } = rows[90] ?? {};
    page.engine.scrollToItem(id, "start", 310);
    page.paint();
    expect(page.top(id)).toBe(-310);
  });

  test("draws the rows of a far jump a few at a time, and nothing moves until it jumps", () => {
    for (let seed = 1; seed <= 20; seed++) {
      const roll = dice(seed);
      const page = new FakePage(makeRows(2000, roll).map((row) => ({ ...row, height: 20 + roll(100) })));
      if (seed % 2) page.scroll(-700);
      const { id = "", height = 0 } = page.rows[100 + roll(1500)] ?? {};
      const { read } = page;
      const top = page.top(read);
      let drawn = page.drawnIds;
      expect(page.engine.approachItem(id)).toBe(true);
      page.show([...makeRows(50, roll), ...page.rows]);
      for (let frame = 1; page.engine.getSnapshot().isApproaching; frame++) {
        expect(frame).toBeLessThan(4);
        expect(page.top(read)).toBe(top);
        expect(page.engine.getSnapshot().atBottom).toBe(false);
        drawn = page.drawnIds;
        page.paint();
        expect(page.drawnIds.filter((id) => !drawn.includes(id)).length).toBeLessThanOrEqual(5);
      }
      expect(page.top(id)).toBe((VIEW - height) / 2);
    }
  });

  test.each<[string, (page: FakePage, id: string) => void]>([
    ["the end is asked for", (page) => page.engine.scrollToBottom()],
    ["its row is gone", (page, id) => page.show(page.rows.filter((row) => row.id !== id))],
  ])("gives a jump up when meanwhile %s", (_, meanwhile) => {
    const page = new FakePage(makeRows(500, dice(9)).map((row) => ({ ...row, height: 50 })));
    const id = page.rows[10]?.id ?? "";
    page.engine.approachItem(id);
    meanwhile(page, id);
    for (let frame = 0; frame < 5; frame++) page.paint();
    expect(page.toEnd).toBe(0);
    expect(page.engine.getSnapshot()).toMatchObject({ atBottom: true, isApproaching: false });
  });

  test("follows new rows again only when the reader is back at the end", () => {
    const page = new FakePage(makeRows(100, dice(4)));
    const atBottomAfter = (delta: number) => {
      page.scroll(delta);
      return page.engine.getSnapshot().atBottom;
    };
    expect([-2, -1, -60, 20, 12].map(atBottomAfter)).toEqual([true, false, false, false, true]);
    page.engine.setFollowOutput(false);
    page.show([...page.rows, ...makeRows(5, dice(5))]);
    expect(page.toEnd).toBeGreaterThan(0);
    expect(page.engine.getSnapshot().atBottom).toBe(false);
    page.engine.scrollToBottom();
    page.paint();
    expect(page.toEnd).toBe(0);
  });

  test.each([0, 500])(
    "holds the text of its first row still when that row hands its day over to older ones, drawn within %i ms",
    (ms) => {
      const roll = dice(8);
      const rows = makeRows(40, roll).map((row) => ({ ...row, isDate: false }));
      const page = new FakePage([{ id: "first", height: 100 }, ...rows]);
      page.engine.scrollToItem("first", "start");
      page.paint();
      vi.advanceTimersByTime(3000);
      page.show([...makeRows(50, roll), { id: "first", height: 52 }, ...rows], ms);
      expect(page.top("first") + 52).toBe(100);
    },
  );

  test("puts its rows on whole pixels also when the middle of their heights is none", () => {
    const { engine, rows } = new FakePage(makeRows(101, dice(2)).map((row) => ({ ...row, height: 100 })));
    const { startIndex, endIndex } = engine.getSnapshot().drawn;
    engine.applyMeasurements(rows.slice(0, endIndex - startIndex + 1).map(({ id }) => [id, 101]));
    expect(engine.offsetOf(51) - engine.offsetOf(50)).toBe(101);
  });

  test("remembers heights for each width", () => {
    const page = new FakePage(makeRows(100, dice(6)));
    const last = page.rows.at(-1)?.id ?? "";
    const size = page.engine.getSnapshot().totalSize;
    page.engine.setViewport(VIEW, 500);
    expect(page.engine.isMeasured(last)).toBe(false);
    page.engine.setViewport(VIEW, 400);
    expect(page.engine.isMeasured(last)).toBe(true);
    expect(page.engine.getSnapshot().totalSize).toBe(size);
  });
});

test("rows are found by key and by offset as if the list had been searched from its start", () => {
  const roll = dice(7);
  let rows = makeRows(50, roll);
  const keys = new KeyIndex<Row>(({ id }) => id);
  const heights = new HeightIndex({ length: 0, keyAt: (index) => rows[index]?.id ?? "", defaultSize: 64 });
  const measured = new Set<string>();
  for (let change = 0; change < 200; change++) {
    const cut = roll(rows.length);
    rows = [...rows.slice(0, cut), ...makeRows(roll(4), roll), ...rows.slice(cut + roll(3))];
    if (roll(3) === 0) rows = [...makeRows(roll(9), roll), ...rows];
    keys.update(rows);
    heights.setItems(rows.length, (index) => rows[index]?.id ?? "", keys.knownRows());
    const looked = roll(rows.length);
    const { id = "", height = 0 } = rows[looked] ?? {};
    expect(keys.indexOf(id)).toBe(looked);
    heights.measure(looked, height);
    measured.add(id);

    const starts = [0];
    for (const row of rows) starts.push((starts.at(-1) ?? 0) + (measured.has(row.id) ? row.height : 64));
    expect(starts.map((_, index) => heights.offsetOf(index))).toEqual(starts);
    expect(starts.slice(0, -1).map((start) => heights.indexAt(start))).toEqual([...rows.keys()]);
  }
  expect(keys.indexOf("unknown")).toBe(-1);
});

test.each([
  [[], 0],
  [[40, 100, 60], 60],
  [[40, 100, 60, 80], 70],
])("the middle of %j is %i", (sizes, middle) => {
  expect(medianOf(sizes)).toBe(middle);
});

test("corrections wait for the finger, come as one move, and are known by their echo", () => {
  const scrollByRelative = vi.fn();
  const scheduler = new ScrollJumpScheduler({
    scrollPort: { scrollByRelative },
    platform: { isIOSWebKit: () => false },
  });
  scheduler.setTouchActive(true);
  for (const delta of [10, -4, 24]) scheduler.requestJump(delta);
  expect(scrollByRelative).not.toHaveBeenCalled();
  scheduler.setTouchActive(false);
  scheduler.flushPending();
  expect(scrollByRelative.mock.calls).toEqual([[30]]);
  expect([32, -31, -31].map((delta) => scheduler.consumeSelfScroll(delta))).toEqual([false, true, false]);
});
