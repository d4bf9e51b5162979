import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { BrowserContext } from "playwright-core";
import { launchProfile } from "../../scripts/chromium.ts";
import { signIn, type TestWorld, WIDE, waitAsLongAsNeeded } from "../world.ts";

/** A browser of its own, whose profile outlives it, as on a person's desk. */
export interface KeptProfile {
  /** Of the running browser. */
  context: BrowserContext;
  /** As the system's memory killer does, or a power cut: nothing of the browser has time for anything. */
  kill(): Promise<void>;
  /** The browser's last window is closed. */
  quit(): Promise<void>;
  startAgain(): Promise<void>;
  remove(): Promise<void>;
}

export async function openKeptProfile(world: TestWorld, user: string): Promise<KeptProfile> {
  const folder = await mkdtemp(join(tmpdir(), "profile-"));
  const launch = async () => {
    const context = await launchProfile(folder, { viewport: WIDE, locale: "ru-RU" });
    waitAsLongAsNeeded(context);
    return context;
  };
  const profile: KeptProfile = {
    context: await launch(),
    async kill() {
      const { context } = profile;
      const isOver = context.waitForEvent("close");
      process.kill(-(await findProcess(context)), "SIGKILL");
      await isOver;
    },
    quit: () => profile.context.close(),
    async startAgain() {
      profile.context = await launch();
    },
    async remove() {
      await profile.context.close();
      await rm(folder, { recursive: true, force: true, maxRetries: 5 });
    },
  };
  const session = await signIn(profile.context, world.service, user);
  const [page] = profile.context.pages();
  // Any file of the client will do.
  await page?.goto(`${world.url}/favicon.png`);
  await session.dispose();
  return profile;
}

/** The browser's own, which leads the group of all its processes. */
async function findProcess(context: BrowserContext): Promise<number> {
  const devtools = await context.browser()?.newBrowserCDPSession();
  const { processInfo = [] } = (await devtools?.send("SystemInfo.getProcessInfo")) ?? {};
  const browser = processInfo.find(({ type }) => type === "browser");
  if (!browser) throw new Error("The browser doesn't tell its process");
  return browser.id;
}
