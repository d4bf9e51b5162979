import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import react from "@vitejs/plugin-react";
import type { Browser, CDPSession, Page } from "playwright-core";
import { build, type InlineConfig, preview } from "vite";
import { launchChromium } from "../../scripts/chromium.ts";
import { median } from "../median.ts";
import type { TableRow } from "../run";
import type { ListName } from "./page";

const ROW_COUNTS = [1_000, 10_000, 100_000];
const LISTS: readonly ListName[] = ["own", "virtuoso", "tanstack"];
const ROUNDS = 7;
const SCROLL_STEPS = 240;
const SCROLL_STEP_PX = 40;

/** Figures of one run: milliseconds, pixels or megabytes. */
const FIGURES = {
  open: "first rows painted, ms",
  frame: "frame of a steady scroll, median, ms",
  worstFrame: "frame of a steady scroll, worst, ms",
  scrollJump: "rows out of place while scrolling, worst, px",
  drift: "drift when 50 older rows come in front, worst, px",
  jump: "jump to a far row, ms",
  miss: "distance from that row at the end, px",
  memory: "memory, MB",
} as const;
type Figures = Record<keyof typeof FIGURES, number>;

/** The list of conversations against two published ones: same rows, same browser, same margin around the view. */
export async function benchVirtualList(): Promise<TableRow[]> {
  const outDir = await mkdtemp(join(tmpdir(), "bench-virtual-list-"));
  const root = fileURLToPath(new URL(".", import.meta.url));
  const config: InlineConfig = {
    configFile: false,
    root,
    logLevel: "error",
    plugins: [react()],
    resolve: { alias: { "@": fileURLToPath(new URL("../../src", import.meta.url)) } },
    build: { outDir, emptyOutDir: true },
  };
  await build(config);
  const server = await preview({ ...config, preview: { port: 0 } });
  // Without a frame rate to wait for, the time between frames is the work in them.
  const browser = await launchChromium(["--disable-gpu-vsync", "--disable-frame-rate-limit"]);
  try {
    const url = server.resolvedUrls?.local[0] ?? "";
    const table: TableRow[] = [];
    for (const count of ROW_COUNTS) table.push(...(await compare(browser, url, count)));
    return table;
  } finally {
    await browser.close();
    await server.close();
    await rm(outDir, { recursive: true });
  }
}

async function compare(browser: Browser, url: string, count: number): Promise<TableRow[]> {
  const runs: Record<ListName, Figures[]> = { own: [], virtuoso: [], tanstack: [] };
  // In turns, so that a busy moment of the machine hits all of them.
  for (let round = 0; round < ROUNDS; round++) {
    for (const name of LISTS) runs[name].push(await runOnce(browser, url, name, count));
  }
  return Object.entries(FIGURES).map(([figure, label]) => {
    const key = figure as keyof Figures;
    // The machine's other work only ever adds to a figure.
    const [own, virtuoso, tanstack] = LISTS.map((name) => Math.min(...runs[name].map((run) => run[key])));
    return {
      rows: count.toLocaleString("en"),
      figure: label,
      ours: round(own),
      "react-virtuoso": versus(virtuoso, own, label),
      "TanStack Virtual": versus(tanstack, own, label),
    };
  });
}

async function runOnce(browser: Browser, url: string, name: ListName, count: number): Promise<Figures> {
  const page = await browser.newPage({ viewport: { width: 800, height: 720 } });
  try {
    await page.goto(url);
    const devtools = await page.context().newCDPSession(page);
    await page.evaluate((rows) => window.bench.makeRows(rows), count);
    const before = await usedMegabytes(devtools);
    const open = await page.evaluate((list) => window.bench.open(list), name);
    const memory = (await usedMegabytes(devtools)) - before;
    const scroll = await measureScroll(page);
    const drift = await page.evaluate(() => window.bench.prepend(50));
    const jump = await page.evaluate((row) => window.bench.jump(row), Math.floor(count / 3));
    return { open, ...scroll, drift, jump: jump.ms, miss: jump.miss, memory };
  } finally {
    await page.close();
  }
}

async function measureScroll(page: Page): Promise<Pick<Figures, "frame" | "worstFrame" | "scrollJump">> {
  const { frames, jumps } = await page.evaluate(([steps, step]) => window.bench.scroll(steps, step), [
    SCROLL_STEPS,
    SCROLL_STEP_PX,
  ] as const);
  return { frame: median(frames), worstFrame: Math.max(...frames), scrollJump: Math.max(...jumps) };
}

async function usedMegabytes(devtools: CDPSession): Promise<number> {
  await devtools.send("HeapProfiler.collectGarbage");
  const { usedSize, backingStorageSize } = await devtools.send("Runtime.getHeapUsage");
  return (usedSize + backingStorageSize) / 2 ** 20;
}

const round = (value = Number.NaN) => (value < 10 ? value.toFixed(1) : value.toFixed(0));

/** Pixels as they are, the rest as a multiple of ours. */
function versus(value = Number.NaN, own = Number.NaN, label: string): string {
  return label.endsWith("px") ? round(value) : `${(value / own).toFixed(2)} ×`;
}
