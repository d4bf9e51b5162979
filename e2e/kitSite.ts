/*
 * Serves the built kit page through Vite's preview server and opens single sections of it in one
 * windowless browser. The server starts first, because page addresses are made from the one that
 * it reports. Each call of open gives a new page on a section, and stop ends the browser before
 * the server.
 */
import type { BrowserContextOptions, Page } from "playwright-core";
import { preview } from "vite";
import { buildFolder } from "../scripts/builds.ts";
import { type JourneyBrowser, launchWindowless } from "./browser.ts";
import { WIDE, waitAsLongAsNeeded } from "./world.ts";

export interface KitSite {
  browser: JourneyBrowser;
  url: string;
  open(section: string, options?: BrowserContextOptions): Promise<Page>;
  stop(): Promise<void>;
}

/** The page on which single parts of the client run on made-up data. */
export async function openKitSite(): Promise<KitSite> {
  // Port 0 lets the system pick a free one, so the address is known only once the server listens.
  const site = await preview({
    build: { outDir: buildFolder("kit") },
    preview: { port: 0 },
    logLevel: "error",
  });
  const browser = await launchWindowless();
  const url = `${site.resolvedUrls?.local[0]}kit.html`;
  return {
    browser,
    url,
    async open(section, options) {
      // The caller's options are spread last, so they win over the wide viewport and the locale.
      const page = await browser.newPage({ viewport: WIDE, locale: "ru-RU", ...options });
      waitAsLongAsNeeded(page.context());
      await page.goto(`${url}#${section}`);
      await page.getByRole("main").getByRole("heading").first().waitFor();
      return page;
    },
    async stop() {
      await browser.close();
      await site.close();
    },
  };
}
