/*
 * Writes texts into several chats, leaves the browser in one of several ways, and checks that the
 * service ends up with each text exactly once. One parameterized test runs for each entry of a
 * table of ways. It fills a tab with a line and a tab without, lets the way do its leaving, and
 * then finishes the texts in whichever pages the way gave back. Each run has a browser profile of
 * its own, which is what carries unsent words over a quit or a kill.
 */
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { field, messages, retries } from "./chatPage.ts";
import { openJourneyWorld } from "./journeyWorld.ts";
import { type KeptProfile, openKeptProfile } from "./leaving/keptProfile.ts";
import { OFFLINE, ONLINE, openChat, type Words } from "./leaving/words.ts";
import { readWritten } from "./readWritten.ts";

const world = await openJourneyWorld();

interface Way {
  /** Happens before the first word. */
  before?(profile: KeptProfile): Promise<unknown>;
  /** Gives where the writer goes on: in one tab, or in each of the two with what he wrote there. */
  leave(profile: KeptProfile, tabs: Page[], mendLine: () => Promise<unknown>): Promise<Page[]>;
}

async function openTab({ context }: KeptProfile): Promise<Page> {
  const page = await context.newPage();
  await page.goto(world.url + world.place("team").path);
  await messages(page).first().waitFor();
  return page;
}

/** Whatever stood for half a second must be there again. */
async function kill(profile: KeptProfile) {
  await new Promise((resolve) => setTimeout(resolve, 500));
  await profile.kill();
  await profile.startAgain();
  // A single page in the list means that both sets of words go on in it.
  return [await openTab(profile)];
}

const WAYS: Record<string, Way> = {
  "a reload": {
    async leave(_, tabs, mendLine) {
      // The line is mended first, as the second tab would otherwise have to reload without one.
      await mendLine();
      await Promise.all(tabs.map((tab) => tab.reload()));
      return tabs;
    },
  },
  "closed tabs, while another one stays": {
    async leave(profile, tabs) {
      const other = await openTab(profile);
      // Not before: it would offer to send what is still being sent.
      for (const { chat } of OFFLINE) {
        await openChat(other, chat);
        expect(await retries(other).count()).toBe(0);
      }
      // With runBeforeUnload the page's own handlers for leaving run, and the call doesn't wait
      // until the tab is gone.
      await Promise.all(tabs.map((tab) => tab.close({ runBeforeUnload: true })));
      return [other];
    },
  },
  "a closed window": {
    async leave(profile) {
      await profile.quit();
      await profile.startAgain();
      return [await openTab(profile)];
    },
  },
  "a killed browser that had lost its line": {
    before: ({ context }) => context.setOffline(true),
    leave: kill,
  },
  "a killed browser that got no answers": {
    async before() {
      // Reading isn't held up, as the rules name writing methods only. They are in force until the
      // test deletes them, after the browser has been started again.
      const rule = { path: "/client-api/chats/*/messages**", times: 0, hold: true };
      for (const method of ["POST", "PATCH", "PUT"]) {
        await world.service.control("POST", "/rules", { ...rule, method });
      }
    },
    leave: kill,
  },
};

const ALL = [...ONLINE, ...OFFLINE];

async function writeAll(page: Page, all: Words[]) {
  for (const { chat, write } of all) {
    await openChat(page, chat);
    await write(page);
  }
}

test.each(Object.entries(WAYS))("%s: all words are there again, and none twice", async (_, way) => {
  const profile = await openKeptProfile(world, "owner");
  try {
    const tabs = await Promise.all(
      [ONLINE, OFFLINE].map(async (all) => {
        const tab = await openTab(profile);
        // A chat that was seen can be opened without a line too.
        for (const { chat } of all) await openChat(tab, chat);
        return tab;
      }),
    );
    const [online, offline] = tabs as [Page, Page];
    // A devtools session concerns this one tab, whereas setOffline of the context would cut off
    // both.
    const devtools = await profile.context.newCDPSession(offline);
    // Minus one means no limit of throughput, so being offline is the only thing that changes.
    const noLine = { offline: true, latency: 0, downloadThroughput: -1, uploadThroughput: -1 };
    await devtools.send("Network.emulateNetworkConditions", noLine);
    const mendLine = () => devtools.send("Network.emulateNetworkConditions", { ...noLine, offline: false });
    // Both tabs have loaded their chats by now; a way that cuts the line or holds requests would
    // otherwise hinder that already.
    await way.before?.(profile);
    await Promise.all([writeAll(online, ONLINE), writeAll(offline, OFFLINE)]);

    // A reload gives back two pages, so first and second differ. The other ways give one, and
    // second falls back to first: both sets are then finished there, one after the other.
    const [first = online, second = first] = await way.leave(profile, tabs, mendLine);
    // After a quit or a kill, profile.context is already the new one, so it must be read here anew
    // and not kept from before.
    await profile.context.setOffline(false);
    await world.service.control("DELETE", "/rules");
    for (const [page, all] of [
      [first, ONLINE],
      [second, OFFLINE],
    ] as const) {
      for (const { chat, finish, arrived } of all) {
        await openChat(page, chat);
        await finish(page, async () => (await readWritten(world, chat.key)).includes(arrived));
        // The whole list is compared: a text that went out twice would give two entries and fail,
        // although includes above was content.
        await expect.poll(() => readWritten(world, chat.key)).toEqual([arrived]);
        await expect.poll(() => field(page).inputValue()).toBe("");
      }
    }
    // Looks at each chat once more at the end, for a second copy that came only after its own
    // check.
    expect(await Promise.all(ALL.map(({ chat }) => readWritten(world, chat.key)))).toEqual(
      ALL.map(({ arrived }) => [arrived]),
    );
  } finally {
    await profile.remove();
  }
});
