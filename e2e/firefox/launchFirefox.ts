import {
  type Browser,
  type BrowserContext,
  type BrowserContextOptions,
  type CDPSession,
  firefox,
  type Locator,
  type Page,
} from "playwright-core";
import { findFirefox } from "../../scripts/firefox.ts";
import type { JourneyBrowser } from "../browser.ts";
import { clickOften } from "./clicks.ts";
import { commandsOn } from "./commands.ts";
import { crash } from "./program.ts";
import { driverOf, protocolOf } from "./protocol.ts";

/**
 * An ordinary Firefox. Each profile gets one of its own: only one page of a browser has the focus, and whether there are
 * fingers or a dark theme is the same for all of them.
 */
export function launchFirefox(): JourneyBrowser {
  const profiles = new Set<BrowserContext>();
  async function newContext({ permissions = [], ...options }: BrowserContextOptions = {}) {
    const browser = await launchFor(options);
    const profile = await browser.newContext({
      // Files of the local service lie at a host that nobody vouches for.
      ignoreHTTPSErrors: true,
      ...options,
      permissions: withoutClipboard(permissions),
    });
    profiles.add(profile);
    const { close, grantPermissions } = profile;
    profile.grantPermissions = (permissions, options) =>
      grantPermissions.call(profile, withoutClipboard(permissions), options);
    profile.close = async () => {
      profiles.delete(profile);
      await close.call(profile);
      await browser.close();
    };
    profile.on("page", clickLikePeople);
    profile.on("page", clickOften);
    profile.on("page", tellOfDownloads);
    profile.on("page", leaveInPlace);
    profile.on("page", openMenusByKey);
    profile.on("page", crashAtItsAddress);
    profile.newCDPSession = async (page) => commandsOn(page as Page) as unknown as CDPSession;
    await profile.addInitScript(typeLikePeople);
    await profile.addInitScript(showCameraAsScreen);
    return profile;
  }
  return {
    newContext,
    newPage: async (options) => (await newContext(options)).newPage(),
    contexts: () => [...profiles],
    close: async () => void (await Promise.all([...profiles].map((profile) => profile.close()))),
  };
}

function launchFor({ hasTouch, colorScheme, reducedMotion }: BrowserContextOptions): Promise<Browser> {
  const executablePath = findFirefox();
  if (!executablePath) throw new Error("No Firefox found. Name its program in the FIREFOX variable.");
  const [FINGER, MOUSE] = [1, 6];
  const pointer = hasTouch ? FINGER : MOUSE;
  // Releases of the driver after 1.64 send commands that the long-lived Firefox 153 doesn't know.
  return firefox.launch({
    channel: "moz-firefox",
    executablePath,
    args: ["--remote-allow-system-access"],
    firefoxUserPrefs: {
      "ui.primaryPointerCapabilities": pointer,
      "ui.allPointerCapabilities": pointer,
      "dom.w3c_touch_events.enabled": hasTouch ? 1 : 0,
      "ui.prefersReducedMotion": reducedMotion === "reduce" ? 1 : 0,
      "layout.css.prefers-color-scheme.content-override": colorScheme === "dark" ? 0 : 1,
      // Everybody has a microphone and a camera, and lets the page use them.
      "media.navigator.streams.fake": true,
      "media.navigator.permission.disabled": true,
      "media.autoplay.default": 0,
      // On a machine without a sound card nothing would play.
      "media.cubeb.force_mock_context": true,
      // On a machine without a network calls go through it.
      "media.peerconnection.ice.loopback": true,
      "media.peerconnection.ice.obfuscate_host_addresses": false,
      "dom.events.testing.asyncClipboard": true,
      // Drivers let pages open windows without a click.
      "dom.disable_open_during_load": true,
      // The driver's clicks and words don't count as somebody's, who would be asked before he leaves them.
      "dom.require_user_interaction_for_beforeunload": false,
      // Whoever chose a file has no window left in which to choose it, and can choose another.
      "remote.bidi.dismiss_file_pickers.enabled": true,
      // The driver hears nothing of a page that Back takes from the browser's memory.
      "browser.sessionhistory.max_total_viewers": 0,
    },
  });
}

/** Everybody may use it here, and the browser knows no such permission. */
const withoutClipboard = (permissions: readonly string[]) =>
  permissions.filter((permission) => !permission.startsWith("clipboard-"));

/** Without a window there is no screen that could be shown. */
function showCameraAsScreen(): void {
  const { mediaDevices } = navigator;
  // Only pages of safe origins have it.
  if (mediaDevices) mediaDevices.getDisplayMedia = () => mediaDevices.getUserMedia({ video: true });
}

/** The driver would set the field's value behind React's back, and nothing would arrive. */
function typeLikePeople(): void {
  Object.defineProperty(window, "__pw_bidiInsertText", {
    get() {
      return (text: string) => {
        const { activeElement } = document;
        if (activeElement instanceof HTMLIFrameElement) return activeElement;
        document.execCommand("insertText", false, text);
      };
    },
    set() {},
  });
}

/** The driver has no fingers here, and takes a click that closes its window for a failure. */
function clickLikePeople(page: Page): void {
  const locator = Object.getPrototypeOf(page.locator("html")) as Locator;
  const { click } = locator;
  if (locator.tap === click) return;
  locator.click = async function (this: Locator, options) {
    await click.call(this, options).catch((error) => {
      if (!this.page().isClosed()) throw error;
    });
  };
  locator.tap = locator.click;
}

/** The driver knows them by a number, which files that a page has made don't get. */
function tellOfDownloads(page: Page): void {
  const protocol = protocolOf(page);
  for (const name of ["browsingContext.downloadWillBegin", "browsingContext.downloadEnd"]) {
    protocol.on(name, (event: { navigation: string | null; url: string }) => {
      if (!event.navigation) protocol.emit(name, { ...event, navigation: event.url });
    });
  }
}

/** The driver would move whatever it touches to the middle of the view, also what is in sight. */
function leaveInPlace(page: Page): void {
  driverOf(page).delegate.scrollRectIntoViewIfNeeded = async (element) => {
    const options = { block: "nearest", inline: "nearest", behavior: "instant" } as const;
    await element.evaluateInUtility(([, shown, options]) => shown.scrollIntoView(options), options);
    return "done";
  };
}

/** The driver's keys reach the page, but not the browser, which opens the menu. */
function openMenusByKey(page: Page): void {
  const { keyboard } = page;
  const { press } = keyboard;
  keyboard.press = async (key, options) => {
    await press.call(keyboard, key, options);
    if (key !== "Shift+F10") return;
    await page.locator(":focus").evaluate((focused) => {
      const { left, bottom } = focused.getBoundingClientRect();
      const place = { clientX: left, clientY: bottom };
      focused.dispatchEvent(new MouseEvent("contextmenu", { bubbles: true, cancelable: true, ...place }));
    });
  };
}

/** At Chromium's address for it. */
function crashAtItsAddress(page: Page): void {
  const { goto } = page;
  page.goto = async (url, options) => {
    if (url !== "chrome://crash") return goto.call(page, url, options);
    await crash(page);
    return null;
  };
}
