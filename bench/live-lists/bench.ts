import { fileURLToPath } from "node:url";
import { runnerImport } from "vite";
import { builtinEnvironments } from "vitest/runtime";
import { median } from "../median.ts";
import type { TableRow } from "../run";
import { measureSidebar, type SidebarTimes } from "./sidebar.ts";

/** The handlers need a page and the build's variables, so they run as in the unit tests. */
export async function benchLiveLists(): Promise<TableRow[]> {
  const page = await builtinEnvironments.jsdom.setup(globalThis, {});
  try {
    const events = fileURLToPath(new URL("events.ts", import.meta.url));
    const config = { resolve: { tsconfigPaths: true } };
    const { module } = await runnerImport<typeof import("./events")>(events, config);
    return module.measureEvents();
  } finally {
    await page.teardown(globalThis);
  }
}

const mean = (times: number[]) => times.reduce((sum, time) => sum + time, 0) / times.length;

const SIDEBAR_FIGURES: Record<string, (times: SidebarTimes) => number> = {
  "from the socket's frame to the painted row, median": ({ painted }) => median(painted),
  "the page's work, median": ({ worked }) => median(worked),
  // Every two seconds the cache is saved, whole.
  "the page's work, mean: with saving the cache": ({ worked }) => mean(worked),
};

/** What a message costs in the browser, all the way to the sidebar on the screen. */
export async function benchSidebar(): Promise<TableRow[]> {
  const [small, large] = [await measureSidebar(100), await measureSidebar(5_000)];
  return Object.entries(SIDEBAR_FIGURES).map(([name, figure]) => {
    const [few, many] = [figure(small), figure(large)];
    return {
      "one message, ms": name,
      "100 chats": few.toFixed(1),
      "5 000 chats": `${many.toFixed(1)} (${(many / few).toFixed(2)} ×)`,
    };
  });
}
