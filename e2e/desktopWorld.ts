import { mkdtempSync, rmSync } from "node:fs";
import { createServer } from "node:net";
import { tmpdir } from "node:os";
import { join, resolve } from "node:path";
import { pathToFileURL } from "node:url";
import { chromium } from "playwright-core";
import type { BrowserWindow } from "../host/stand-in/browserWindow.ts";
import type * as StandIn from "../host/stand-in/electron.ts";
import { buildDesktop } from "../scripts/buildDesktop.ts";
import { buildFolder } from "../scripts/builds.ts";
import { findChromium } from "../scripts/chromium.ts";
import { start } from "../service/start.ts";
import { PRODUCT_DOMAIN } from "../src/shared/config/deployment.ts";
import { openLine } from "./openLine.ts";
import { signIn, waitAsLongAsNeeded } from "./world.ts";

/** The desktop application as it is built, over a real browser, with somebody signed in. */
export async function openDesktop(user: string) {
  const service = await start({
    script: false,
    web_domain: PRODUCT_DOMAIN,
    // What the pages' own origin would not pass.
    origins: [`https://${PRODUCT_DOMAIN}`],
  });
  const line = await openLine(service.url);
  const folder = mkdtempSync(join(tmpdir(), "quillo-journey-"));
  Object.assign(process.env, {
    CHROMIUM: findChromium(),
    QLO_DESKTOP_DIST: resolve(buildFolder()),
    QLO_DESKTOP_PORT: String(await findFreePort()),
    QLO_DESKTOP_DATA: join(folder, "data"),
  });
  // Nobody answers in the other region.
  for (const [region, origin] of Object.entries({ RU: line.url, UZ: "http://127.0.0.1:9" })) {
    process.env[`VITE_AUTH_ORIGIN_${region}`] = origin;
    process.env[`VITE_API_ORIGIN_${region}`] = origin;
  }
  const built = join(folder, "app");
  await buildDesktop(built, { onStandIn: true });
  const load = (name: string) => import(pathToFileURL(join(built, name)).href);
  const electron: typeof StandIn = await load("electron.js");
  const hasWindow = new Promise<BrowserWindow>((resolve) => {
    electron.app.once("web-contents-created", (_event, { owner }) => resolve(owner));
  });
  await load("main.js");
  const mainWindow = await hasWindow;

  const browser = await chromium.connectOverCDP(electron.standIn.endpoint);
  const [profile] = browser.contexts();
  const page = profile?.pages()[0] ?? (await profile?.waitForEvent("page"));
  if (!profile || !page) throw new Error("The main window has no page");
  waitAsLongAsNeeded(profile);
  await page.waitForURL(/^http:/);
  const enter = async () => {
    const session = await signIn(profile, service, user);
    await page.reload();
    await session.dispose();
  };
  await enter();

  return {
    service,
    line,
    /** Signs in again. */
    enter,
    electron,
    mainWindow,
    page,
    profile,
    async stop() {
      electron.app.quit();
      await browser.close();
      await electron.standIn.close();
      line.close();
      await service.stop();
      rmSync(folder, { recursive: true, force: true });
    },
  };
}

function findFreePort(): Promise<number> {
  return new Promise((done) => {
    const server = createServer().listen(0, "127.0.0.1", () => {
      const address = server.address();
      server.close(() => done(typeof address === "object" && address ? address.port : 0));
    });
  });
}
