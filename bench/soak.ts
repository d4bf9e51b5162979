import "fake-indexeddb/auto";
import { fileURLToPath } from "node:url";
import { createServer } from "vite";
import { builtinEnvironments } from "vitest/runtime";
import { start } from "../service/start.ts";

/**
 * Storms over two people's chat, one after another, each with a new seed: `npm run soak -- MINUTES FIRST_SEED`.
 * Without minutes until one of them fails; its seed and its story are printed then.
 */
const [minutes = Number.POSITIVE_INFINITY, firstSeed = Date.now() % 1_000_000] = process.argv
  .slice(2)
  .map(Number);

// The same page as in the unit tests.
await builtinEnvironments.jsdom.setup(globalThis, {});
const vite = await createServer({
  configFile: false,
  mode: "test",
  logLevel: "error",
  appType: "custom",
  root: fileURLToPath(new URL("..", import.meta.url)),
  resolve: { alias: { "@": fileURLToPath(new URL("../src", import.meta.url)) } },
  server: { middlewareMode: true, ws: false, watch: null },
  optimizeDeps: { noDiscovery: true },
});
const storm = await vite.ssrLoadModule("/src/app/storm/runStorm.ts");
const { runStorm } = storm as typeof import("../src/app/storm/runStorm.ts");
const service = await start({ media_port: null, script: false });
const report = console.log;
console.error = () => {};

const end = Date.now() + minutes * 60_000;
let seed = firstSeed;
try {
  for (; Date.now() < end; seed++) {
    await runStorm(service, seed);
    localStorage.clear();
    report(`Storm ${seed} passed`);
  }
  process.exit(0);
} catch (error) {
  report(`Storm ${seed} failed: npm run soak -- 1 ${seed}`);
  report(error);
  process.exit(1);
}
