import { createRef, useImperativeHandle, useRef, useState } from "react";
import { createRoot, type Root } from "react-dom/client";
import { painted } from "../painted";
import { LISTS } from "./lists";
import { type BenchRow, makeRows } from "./rows";

export type ListName = keyof typeof LISTS;

const STILL_FRAMES = 12;
const VIEW_HEIGHT = 700;

interface StageHandle {
  prepend(count: number): void;
  jumpTo(index: number): void;
}

let root: Root | null = null;
let rows: BenchRow[] = [];
const stage = createRef<StageHandle>();

function Stage({ name, ref }: { name: ListName; ref: typeof stage }) {
  const [shown, setShown] = useState({ rows, prepended: 0 });
  const list = useRef<{ jumpTo(index: number): void }>(null);
  useImperativeHandle(ref, () => ({
    prepend: (count) =>
      setShown(({ rows, prepended }) => ({
        rows: [...makeRows(-prepended - count, count), ...rows],
        prepended: prepended + count,
      })),
    jumpTo: (index) => list.current?.jumpTo(index + shown.prepended),
  }));
  const List = LISTS[name];
  return <List ref={list} rows={shown.rows} prepended={shown.prepended} />;
}

const positions = () =>
  new Map(
    [...document.querySelectorAll("[data-row]")].map((row) => [
      row.getAttribute("data-row") ?? "",
      row.getBoundingClientRect(),
    ]),
  );

const rowsInView = () => [...positions()].filter(([, box]) => box.bottom > 0 && box.top < VIEW_HEIGHT);

const isFilled = () => rowsInView().reduce((sum, [, box]) => sum + box.height, 0) >= VIEW_HEIGHT - 1;

function scroller(): Element {
  const found = [...document.querySelectorAll("#root *")].find(
    (element) =>
      element.scrollHeight > element.clientHeight + 1 &&
      /auto|scroll/.test(getComputedStyle(element).overflowY),
  );
  if (!found) throw new Error("The list has no scroll container.");
  return found;
}

/** Waits until the rows have not moved for some frames. */
async function settled(): Promise<void> {
  let before = "";
  for (let still = 0; still < STILL_FRAMES; ) {
    await painted();
    const now = rowsInView()
      .map(([id, box]) => `${id}:${box.top}`)
      .join();
    still = now === before ? still + 1 : 0;
    before = now;
  }
}

export const bench = {
  makeRows(count: number) {
    rows = makeRows(0, count);
  },

  /** Milliseconds until the view is painted full of rows. */
  async open(name: ListName): Promise<number> {
    const start = performance.now();
    root = createRoot(document.querySelector("#root") ?? document.body);
    root.render(<Stage ref={stage} name={name} />);
    let end = await painted();
    while (!isFilled()) end = await painted();
    await settled();
    return end - start;
  },

  /**
   * Scrolls up through rows never seen before. `frames`: milliseconds of each; `jumps`: how far the rows were
   * from where the scroll should have brought them.
   */
  async scroll(steps: number, step: number): Promise<{ frames: number[]; jumps: number[] }> {
    const box = scroller();
    const frames: number[] = [];
    const jumps: number[] = [];
    // The first frames after a rest are the browser's own waking up.
    for (let n = 0; n < 10; n++) {
      box.scrollTop -= step;
      await painted();
    }
    let last = await painted();
    let before = positions();
    for (let n = 0; n < steps; n++) {
      box.scrollTop -= step;
      const now = await painted();
      frames.push(now - last);
      const after = positions();
      const [id, place] = [...after].find(([id, { top }]) => top >= 0 && before.has(id)) ?? [];
      const old = id === undefined ? undefined : before.get(id);
      jumps.push(place && old ? Math.abs(place.top - old.top - step) : VIEW_HEIGHT);
      before = after;
      last = performance.now();
    }
    await settled();
    return { frames, jumps };
  },

  /** The largest distance of a row in view from its place, in any frame after older rows came in front. */
  async prepend(count: number): Promise<number> {
    const [id, before] = rowsInView()[1] ?? [];
    if (id === undefined || !before) throw new Error("No row is in view.");
    const distance = () => Math.abs((positions().get(id)?.top ?? before.top + VIEW_HEIGHT) - before.top);
    stage.current?.prepend(count);
    let worst = 0;
    for (let frame = 0; frame < 30; frame++) {
      await painted();
      worst = Math.max(worst, distance());
    }
    await settled();
    return Math.max(worst, distance());
  },

  /** Milliseconds until a row stands where it stays, and how far that is from the top of the view. */
  async jump(index: number): Promise<{ ms: number; miss: number }> {
    const id = rows[index]?.id ?? "";
    const edge = scroller().getBoundingClientRect().top;
    const start = performance.now();
    stage.current?.jumpTo(index);
    let place = Number.NaN;
    let arrived = start;
    for (let still = 0; still < STILL_FRAMES; still++) {
      const now = await painted();
      const top = positions().get(id)?.top ?? Number.NaN;
      if (top !== place) {
        place = top;
        arrived = now;
        still = 0;
      }
    }
    return { ms: arrived - start, miss: Math.abs(place - edge) };
  },

  close() {
    root?.unmount();
    root = null;
  },
};

export type Bench = typeof bench;

declare global {
  interface Window {
    bench: Bench;
  }
}
window.bench = bench;
