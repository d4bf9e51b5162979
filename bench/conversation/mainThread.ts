import type { Page } from "playwright-core";

/** What a trace of the browser must tell to read the work of the main thread from it. */
export const TRACED = ["blink.user_timing", "devtools.timeline", "disabled-by-default-devtools.timeline"];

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
export function readWork(trace: Buffer): Map<string, number[]> {
  const { traceEvents } = JSON.parse(String(trace)) as { traceEvents: TraceEvent[] };
  const inOrder = traceEvents.sort((a, b) => a.ts - b.ts);
  const marks = inOrder.filter(({ name }) => name.startsWith(MARK));
  const [first] = marks;
  const ours = inOrder.filter(({ pid, tid }) => pid === first?.pid && tid === first.tid);
  const work = new Map<string, number[]>();
  for (const [index, { name, ts }] of marks.entries()) {
    const end = marks[index + 1]?.ts ?? Infinity;
    const timeOf = (wanted: string) =>
      ours
        .filter((event) => event.name === wanted && event.ts > ts && event.ts < end)
        .reduce((sum, { tdur = 0 }) => sum + tdur / 1000, 0);
    const act = name.slice(MARK.length);
    work.set(act, [...(work.get(act) ?? []), timeOf("RunTask") - timeOf("FireIdleCallback")]);
  }
  return work;
}
