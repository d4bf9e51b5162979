import { spawn } from "node:child_process";
import { once } from "node:events";
import { mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { Builder, By, type WebDriver } from "selenium-webdriver";
import { DriverService } from "selenium-webdriver/remote";
import { onTestFinished } from "vitest";
import { beginSession, keepSession, PHONE, type TestWorld, WIDE } from "../world.ts";
import { findWebKit } from "./findWebKit.ts";

const IPHONE = "iPhone; CPU iPhone OS 18_5 like Mac OS X";
const MAC = "Macintosh; Intel Mac OS X 10_15_7";
const WAIT_MS = 60_000;

export interface WebKitPage {
  driver: WebDriver;
  /** Where its files are saved. */
  folder: string;
  /** Waits until it is there. */
  see(what: By): Promise<unknown>;
  /** Waits until it stands still and nothing lies over it. */
  click(what: By): Promise<unknown>;
  /** Into the field, as an input method does it: its keyboard has no Russian letters. */
  type(text: string): Promise<unknown>;
}

export const named = (name: string) => By.css(`[aria-label="${name}"]`);
/** In a menu, whatever form it has. */
export const offered = (name: string) =>
  By.xpath(`//*[@role="menu" or @role="dialog"]//*[@aria-label="${name}" or .="${name}"]`);
export const saying = (text: string) => By.xpath(`//*[text()[contains(., "${text}")]]`);
export const FIELD = named("Текст сообщения");

/** The client in a browser with Safari's engine, as a Mac or an iPhone has it, until the test is over. */
export async function openWebKit(
  world: TestWorld,
  path: string,
  { user, isPhone = false }: { user?: string; isPhone?: boolean } = {},
): Promise<WebKitPage> {
  const programs = findWebKit();
  if (!programs) throw new Error("There is no WebKit");
  const folder = await mkdtemp(join(tmpdir(), "webkit-"));
  await writeFile(join(folder, "user-dirs.dirs"), `XDG_DOWNLOAD_DIR="${folder}"`);
  const screen = spawn(programs.screen, ["-displayfd", "3", "-screen", "0", "1600x1000x24"], {
    stdio: ["ignore", "ignore", "ignore", "pipe"],
  });
  const [display] = await once(screen.stdio[3] as NodeJS.ReadableStream, "data");
  const service = new DriverService.Builder(programs.driver)
    .setLoopback(true)
    .setEnvironment({
      ...(process.env as Record<string, string>),
      DISPLAY: `:${String(display).trim()}`,
      XDG_CONFIG_HOME: folder,
      TZ: "Europe/Moscow",
    })
    .build();
  const userAgent = `Mozilla/5.0 (${isPhone ? IPHONE : MAC}) AppleWebKit/605.1.15 (KHTML, like Gecko) Version/18.5 Safari/604.1`;
  const driver = await new Builder()
    .usingServer(await service.start())
    .withCapabilities({
      browserName: "MiniBrowser",
      acceptInsecureCerts: true,
      "webkitgtk:browserOptions": { args: ["--automation", `--user-agent=${userAgent}`] },
    })
    .build();
  onTestFinished(async () => {
    await driver.quit();
    await service.kill();
    screen.kill();
    await rm(folder, { recursive: true });
  });

  await driver
    .manage()
    .window()
    .setRect({ x: 0, y: 0, ...(isPhone ? PHONE : WIDE) });
  // A page of the same origin that runs nothing.
  await driver.get(`${world.url}/favicon.png`);
  await driver.executeScript(() => localStorage.setItem("qlo.lang.v1", "ru"));
  if (user) await driver.executeScript(keepSession, await beginSession(world.service, user));
  await driver.get(world.url + path);

  const until = (what: By, act: () => Promise<unknown>) =>
    driver.wait(
      () =>
        act().then(
          () => true,
          () => false,
        ),
      WAIT_MS,
      `${what}`,
    );
  return {
    driver,
    folder,
    see: (what) => until(what, () => driver.findElement(what)),
    click: (what) =>
      until(what, async () => {
        const element = await driver.findElement(what);
        await driver.executeScript(standStill, element);
        await element.click();
      }),
    type: (text) =>
      driver.executeScript((text: string) => document.execCommand("insertText", false, text), text),
  };
}

async function standStill(element: Element): Promise<void> {
  for (let before = Number.NaN, top = 0; before !== top; ) {
    before = top;
    await new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done)));
    top = element.getBoundingClientRect().top;
  }
}
