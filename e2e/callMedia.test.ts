import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import react from "@vitejs/plugin-react";
import type { Page } from "playwright-core";
import { build } from "vite";
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import type { RoomChange } from "../service/media-room/rooms.ts";
import { countFrames } from "./heardAndSeen.ts";
import { openWorld, type TestWorld } from "./world.ts";

const ROOM = "thread-1";

let outDir: string;
let world: TestWorld;
let changes: RoomChange[];

beforeAll(async () => {
  outDir = await mkdtemp(join(tmpdir(), "call-media-"));
  await build({
    configFile: false,
    root: fileURLToPath(new URL("./call-media", import.meta.url)),
    plugins: [react()],
    resolve: { alias: { "@": fileURLToPath(new URL("../src", import.meta.url)) } },
    build: { outDir, emptyOutDir: true, chunkSizeWarningLimit: 2000 },
    logLevel: "error",
  });
  process.env.DIST = outDir;
  world = await openWorld();
});

afterAll(async () => {
  await world?.stop();
  await rm(outDir, { recursive: true, force: true });
});

beforeEach(async () => {
  await world.reset();
  changes = [];
  world.service.mediaRooms.onChange((change) => changes.push(change));
});

async function enter(id: string, name: string): Promise<Page> {
  const { mediaRooms } = world.service;
  const page = await world.open("/");
  const token = mediaRooms.admit(ROOM, { identity: `user:${id}`, name });
  const hasMicrophone = await page.evaluate(([url, token]) => window.join(url, token), [
    mediaRooms.url,
    token,
  ] as const);
  expect(hasMicrophone).toBe(true);
  return page;
}

const loudness = (page: Page, id: string) => page.evaluate((it) => window.loudness(it), `user:${id}`);

/** New pictures go on arriving, however slowly this machine draws them. */
async function seesMoving(page: Page, name: string): Promise<void> {
  const before = await countFrames(page, name);
  await expect.poll(() => countFrames(page, name)).toBeGreaterThan(before + 3);
}

const roster = (page: Page) =>
  page.evaluate(() => window.roster.map(({ isMuted, name }) => (isMuted ? `${name} молчит` : name)));

test("two people hear and see each other, mute themselves and each other, and share a screen", async () => {
  const anna = await enter("1", "Анна");
  const boris = await enter("2", "Борис");
  await expect.poll(() => roster(anna)).toEqual(["Анна", "Борис"]);
  for (const page of [anna, boris]) await page.evaluate(() => window.callMedia.setCameraEnabled(true));
  await expect.poll(() => loudness(anna, "2")).toBeGreaterThan(0.01);
  await expect.poll(() => loudness(boris, "1")).toBeGreaterThan(0.01);
  await seesMoving(anna, "камера user:2");
  await seesMoving(boris, "камера user:1");

  await boris.getByText("Показать экран").click();
  await seesMoving(anna, "экран user:2");
  await seesMoving(anna, "камера user:2");

  await anna.evaluate(() => window.callMedia.setMicrophoneEnabled(false));
  await expect.poll(() => loudness(boris, "1")).toBeLessThan(0.001);
  await expect.poll(() => roster(boris)).toEqual(["Борис", "Анна молчит"]);
  await anna.evaluate(() => window.callMedia.requestMute("user:2"));
  await expect.poll(() => roster(anna)).toEqual(["Анна молчит", "Борис молчит"]);
  await boris.evaluate(() => window.callMedia.setMicrophoneEnabled(true));
  await expect.poll(() => loudness(anna, "2")).toBeGreaterThan(0.01);
  world.service.mediaRooms.mute(ROOM, "user:2");
  await expect.poll(() => roster(anna)).toEqual(["Анна молчит", "Борис молчит"]);

  await boris.evaluate(() => window.callMedia.setCameraEnabled(false));
  await anna.getByLabel("камера user:2").waitFor({ state: "detached" });
  await boris.close();
  await expect.poll(() => roster(anna)).toEqual(["Анна молчит"]);
  await expect.poll(() => changes.at(-1)).toEqual({ room: ROOM, identity: "user:2", is: "gone" });
});

test("a cut line comes back by itself, and who is removed stays outside", async () => {
  const anna = await enter("1", "Анна");
  const boris = await enter("2", "Борис");
  await anna.evaluate(() => window.callMedia.setCameraEnabled(true));
  await seesMoving(boris, "камера user:1");

  await world.service.control("POST", "/restart", { down_ms: 4000 });
  const news = (page: Page) => page.evaluate(() => window.news);
  for (const page of [anna, boris])
    await expect.poll(() => news(page)).toEqual(["reconnecting", "reconnected"]);
  await seesMoving(boris, "камера user:1");
  await expect.poll(() => loudness(anna, "2")).toBeGreaterThan(0.01);
  await expect.poll(() => loudness(boris, "1")).toBeGreaterThan(0.01);
  expect(changes.map(({ is }) => is)).toEqual(["in", "in"]);

  world.service.mediaRooms.remove(ROOM, "user:2");
  await expect.poll(() => news(boris)).toContain("disconnected 4");
  await expect.poll(() => roster(anna)).toEqual(["Анна"]);
});
