import { spawn } from "node:child_process";
import { existsSync, rmSync } from "node:fs";
import { build } from "vite";
import { start } from "../service/start.ts";
import { PRODUCT_DOMAIN } from "../src/shared/config/deployment.ts";
import { buildDesktop } from "./buildDesktop.ts";
import { findChromium } from "./chromium.ts";

const FOLDER = "dist-desktop";
/** Ready to be packed, for the servers that the variables name. */
const isForRelease = process.argv.includes("--build");
const electron = "node_modules/electron/dist";
const onStandIn = !isForRelease && !existsSync(electron);

const service = isForRelease
  ? null
  : await start({ port: 0, media_port: null, apps: true, script: true, web_domain: PRODUCT_DOMAIN });
if (service) {
  process.env.VITE_DOCUMENTS_UI ??= "true";
  for (const region of ["RU", "UZ"]) {
    process.env[`VITE_AUTH_ORIGIN_${region}`] = service.url;
    process.env[`VITE_API_ORIGIN_${region}`] = service.url;
  }
}
rmSync(FOLDER, { recursive: true, force: true });
await buildDesktop(FOLDER, { onStandIn });
await build({ logLevel: "warn", build: { outDir: `${FOLDER}/dist` } });

if (service) {
  console.log(`
  Quillo runs ${onStandIn ? "in Chromium: Electron's program is not installed" : "in Electron"}
  phone number  +7 900 000-00-01
  code          any six digits, such as 123456
`);
  const host = onStandIn
    ? spawn(process.execPath, [`${FOLDER}/main.js`], {
        stdio: "inherit",
        env: { ...process.env, CHROMIUM: findChromium(), QLO_DESKTOP_SEEN: "true" },
      })
    : spawn("node_modules/.bin/electron", [FOLDER], { stdio: "inherit" });
  for (const signal of ["SIGINT", "SIGTERM"] as const) process.on(signal, () => host.kill(signal));
  host.on("exit", async (code) => {
    await service.stop();
    process.exit(code ?? 0);
  });
}
