import { cpSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { build, type InlineConfig } from "vite";
import manifest from "../package.json" with { type: "json" };

const ROOT = fileURLToPath(new URL("..", import.meta.url));
const hostFile = (path: string) => join(ROOT, "host", path);

/**
 * The desktop application without its pages, complete in one folder. With the stand-in for Electron it runs in Node.js,
 * and journeys find the stand-in beside it as "electron.js".
 */
export async function buildDesktop(outDir: string, { onStandIn = false } = {}): Promise<void> {
  const bundle = (input: Record<string, string>, format: "es" | "cjs", standIn?: string): InlineConfig => ({
    root: ROOT,
    configFile: false,
    publicDir: false,
    logLevel: "warn",
    resolve: { alias: { "@": join(ROOT, "src"), ...(standIn && { electron: standIn }) } },
    ssr: { noExternal: true },
    build: {
      ssr: true,
      outDir,
      emptyOutDir: false,
      target: "node20",
      rolldownOptions: {
        input,
        external: standIn ? [] : ["electron"],
        output: {
          format,
          entryFileNames: format === "cjs" ? "[name].cjs" : "[name].js",
          chunkFileNames: "[name].js",
        },
      },
    },
  });
  const main = { main: hostFile("main.ts") };
  const standIn = hostFile("stand-in/electron.ts");
  await build(onStandIn ? bundle({ ...main, electron: standIn }, "es", standIn) : bundle(main, "es"));
  // Pages in a sandbox take one file that asks for nothing else.
  await build(bundle({ startScript: hostFile("startScript.ts") }, "cjs"));

  cpSync(hostFile("updates/update-splash.html"), join(outDir, "update-splash.html"));
  cpSync(hostFile("assets"), join(outDir, "build"), { recursive: true });
  const { version } = manifest;
  const about = {
    name: "quillo",
    productName: "Quillo",
    version,
    type: "module",
    main: "main.js",
    qloDesktopEnv: process.env.QLO_DESKTOP_ENV,
  };
  writeFileSync(join(outDir, "package.json"), JSON.stringify(about));
}
