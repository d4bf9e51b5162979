import type { Page } from "playwright-core";

/** What a trace of the browser must tell to read the work of the main thread from it. */
const TRACED = ["blink.user_timing", "devtools.timeline", "disabled-by-default-devtools.timeline"];

/** Ends with what was traced. */
export async function traceMainThread(page: Page): Promise<() => Promise<Buffer>> {
  const browser = page.context().browser();
  if (!browser) throw new Error("The page belongs to no browser");
  await browser.startTracing(page, { categories: TRACED });
  return () => browser.stopTracing();
}

const MARK = "bench: ";

interface TraceEvent {
  name: string;
  pid: number;
  tid: number;
  /** Microseconds. */
  ts: number;
  /** The same, of the processor alone. */
  tdur?: number;
}

/** What follows, until the next mark, is the work of this act. */
export const markAct = (page: Page, act: string) =>
  page.evaluate((mark) => void performance.mark(mark), MARK + act);

/** Ms of each time that an act was done. */
export const readWork = (trace: Buffer) =>
  readActs(trace, (events) => {
    const timeOf = (wanted: string) =>
      events.filter(({ name }) => name === wanted).reduce((sum, { tdur = 0 }) => sum + tdur / 1000, 0);
    return timeOf("RunTask") - timeOf("FireIdleCallback");
  });

/** Ms for which the page could not answer at worst, each time that an act was done. */
export const readLongestTask = (trace: Buffer) =>
  readActs(trace, (events) =>
    Math.max(0, ...events.filter(({ name }) => name === "RunTask").map(({ tdur = 0 }) => tdur / 1000)),
  );

function readActs(trace: Buffer, measure: (events: TraceEvent[]) => number): Map<string, number[]> {
  const { traceEvents } = JSON.parse(String(trace)) as { traceEvents: TraceEvent[] };
  const inOrder = traceEvents.sort((a, b) => a.ts - b.ts);
  const marks = inOrder.filter(({ name }) => name.startsWith(MARK));
  const [first] = marks;
  const ours = inOrder.filter(({ pid, tid }) => pid === first?.pid && tid === first.tid);
  const acts = new Map<string, number[]>();
  for (const [index, { name, ts }] of marks.entries()) {
    const end = marks[index + 1]?.ts ?? Infinity;
    const act = name.slice(MARK.length);
    const time = measure(ours.filter((event) => event.ts > ts && event.ts < end));
    acts.set(act, [...(acts.get(act) ?? []), time]);
  }
  return acts;
}
