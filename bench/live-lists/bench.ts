import { fileURLToPath } from "node:url";
import { runnerImport } from "vite";
import { builtinEnvironments } from "vitest/runtime";
import type { TableRow } from "../run";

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
