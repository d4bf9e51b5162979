import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Browser, Page } from "playwright-core";
import { build, preview } from "vite";
import { launchChromium } from "../../scripts/chromium.ts";
import type { TableRow } from "../run";
import type { Action } from "./page";

const PAGE = "bench/timeline/index.html";
const ROUNDS = 5;
const FRAMES = 300;
const FRAME_MS = 1000 / 60;

/** A conversation of 5 000 mixed messages, drawn by its real rows: how many frames need more work than they may. */
export async function benchTimeline(): Promise<TableRow[]> {
  const outDir = await mkdtemp(join(tmpdir(), "bench-timeline-"));
  await build({ build: { outDir, rolldownOptions: { input: PAGE } }, logLevel: "error" });
  const site = await preview({ build: { outDir }, preview: { port: 0 }, logLevel: "error" });
  // Without a frame rate to wait for, no frame is left out.
  const browser = await launchChromium(["--disable-gpu-vsync", "--disable-frame-rate-limit"]);
  const url = `${site.resolvedUrls?.local[0]}${PAGE}`;
  try {
    const actions = await onPage(browser, url, (page) => page.evaluate(() => window.timeline.actions));
    const table: TableRow[] = [];
    for (const action of actions)
      table.push({ "a conversation …": action, ...(await measure(browser, url, action)) });
    return table;
  } finally {
    await browser.close();
    await site.close();
    await rm(outDir, { recursive: true });
  }
}

async function measure(browser: Browser, url: string, action: Action): Promise<TableRow> {
  const rounds: number[][] = [];
  for (let round = 0; round < ROUNDS; round++) {
    const trace = await onPage(browser, url, async (page) => {
      await browser.startTracing(page, { categories: ["toplevel", "devtools.timeline"] });
      await page.evaluate(([action, count]) => window.timeline.run(action, count), [action, FRAMES] as const);
      return browser.stopTracing();
    });
    rounds.push(readFrames(trace).sort((a, b) => a - b));
  }
  // The machine's other work only ever adds to a frame, so the quietest round counts.
  const lateShare = (frames: number[]) => frames.filter((ms) => ms > FRAME_MS).length / frames.length;
  const [best = []] = rounds.sort((a, b) => lateShare(a) - lateShare(b));
  const at = (share: number) => best[Math.floor((best.length - 1) * share)]?.toFixed(1) ?? "";
  return {
    "frames over 16.7 ms": `${(lateShare(best) * 100).toFixed(1)} %`,
    "median, ms": at(0.5),
    "99 %, ms": at(0.99),
    "worst, ms": at(1),
  };
}

interface TraceEvent {
  name: string;
  pid: number;
  tid: number;
  /** All in microseconds; `tdur` is what the thread itself has worked. */
  ts: number;
  dur?: number;
  tdur?: number;
}

/**
 * How long the page has worked for each frame: scripts, styles, layout and painting. On a busy machine the same work
 * takes up to twice as long, so compare only what was measured in turns.
 */
function readFrames(trace: Buffer): number[] {
  const { traceEvents }: { traceEvents: TraceEvent[] } = JSON.parse(trace.toString());
  const starts = traceEvents.filter(({ name }) => name === "FireAnimationFrame").sort((a, b) => a.ts - b.ts);
  const [first] = starts;
  const tasks = traceEvents
    .filter(
      ({ name, pid, tid }) =>
        name === "ThreadControllerImpl::RunTask" && pid === first?.pid && tid === first.tid,
    )
    .sort((a, b) => a.ts - b.ts);
  const frames: number[] = [];
  let work = 0;
  let next = 0;
  for (const { ts, dur = 0, tdur = 0 } of tasks) {
    work += tdur / 1000;
    const before = next;
    while ((starts[next]?.ts ?? Number.POSITIVE_INFINITY) < ts + dur) next++;
    if (next === before) continue;
    frames.push(work);
    work = 0;
  }
  return frames.slice(-FRAMES);
}

async function onPage<T>(browser: Browser, url: string, act: (page: Page) => Promise<T>): Promise<T> {
  const page = await browser.newPage({ viewport: { width: 1440, height: 900 }, locale: "ru-RU" });
  try {
    await page.goto(url);
    await page.getByRole("log").locator("[data-msg-id]").first().waitFor();
    await page.waitForTimeout(500);
    return await act(page);
  } finally {
    await page.close();
  }
}
