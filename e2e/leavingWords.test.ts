import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { field, messages } from "./chatPage.ts";
import { openJourneyWorld } from "./journeyWorld.ts";
import { type KeptProfile, openKeptProfile } from "./leaving/keptProfile.ts";
import { OFFLINE, ONLINE, openChat, type Words } from "./leaving/words.ts";

const world = await openJourneyWorld();

interface Way {
  /** Happens before the first word. */
  before?(profile: KeptProfile): Promise<unknown>;
  /** Gives the page on which the writer goes on. */
  leave(profile: KeptProfile, tabs: Page[]): Promise<Page | undefined>;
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
  return openTab(profile);
}

const WAYS: Record<string, Way> = {
  "a killed browser": { leave: kill },
};

const ALL = [...ONLINE, ...OFFLINE];

async function writeAll(page: Page, all: Words[]) {
  for (const { chat, write } of all) {
    await openChat(page, chat);
    await write(page);
  }
}

interface StoredMessage {
  text: string;
  client_marker_id?: string;
  updated_date?: number;
  replied_message_id?: string;
  attachments: { name: string }[];
}

/** The writer's new and corrected messages, as the service has them. */
async function readArrived({ key }: Words["chat"]): Promise<string[]> {
  const path = `/as/owner/client-api/chats/${world.place(key).id}/messages`;
  const { messages } = (await world.service.control("GET", path)) as { messages: StoredMessage[] };
  return messages
    .filter(({ client_marker_id, updated_date }) => client_marker_id || updated_date)
    .map(({ text, replied_message_id, attachments }) =>
      [...(replied_message_id ? ["↩"] : []), text, ...attachments.map(({ name }) => `[${name}]`)].join(" "),
    );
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
    const devtools = await profile.context.newCDPSession(offline);
    const noLine = { offline: true, latency: 0, downloadThroughput: -1, uploadThroughput: -1 };
    await devtools.send("Network.emulateNetworkConditions", noLine);
    await way.before?.(profile);
    await Promise.all([writeAll(online, ONLINE), writeAll(offline, OFFLINE)]);

    const page = await way.leave(profile, tabs);
    if (!page) throw new Error("no page");
    await profile.context.setOffline(false);
    await world.service.control("DELETE", "/rules");
    for (const { chat, finish, arrived } of ALL) {
      await openChat(page, chat);
      await finish(page, async () => (await readArrived(chat)).includes(arrived));
      await expect.poll(() => readArrived(chat)).toEqual([arrived]);
      await expect.poll(() => field(page).inputValue()).toBe("");
    }
    expect(await Promise.all(ALL.map(({ chat }) => readArrived(chat)))).toEqual(
      ALL.map(({ arrived }) => [arrived]),
    );
  } finally {
    await profile.remove();
  }
});
