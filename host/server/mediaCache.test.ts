import { mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { ipcMain } from "electron";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { start } from "../../service/start.ts";
import { askLocal } from "./askLocal.ts";
import { listenMediaCache } from "./listenMediaCache.ts";
import { type LocalServer, startServer } from "./localServer.ts";
import { createMediaCache, type MediaCache, type MediaCacheOptions } from "./mediaCache.ts";
import { isAllowedSource, parseRange } from "./mediaRules.ts";

vi.mock("electron", () => ({ ipcMain: { handle: vi.fn() } }));

const LINK = "https://files.storage.example/a?X-Amz-Signature=b";
const DAY = 24 * 60 * 60 * 1000;

let dir: string;
let server: LocalServer | undefined;
let cache: MediaCache;
let now: number;
/** What the storage answers. */
const storage = vi.fn<() => Response>();

beforeEach(() => {
  dir = mkdtempSync(join(tmpdir(), "media-"));
  now = Date.now();
  storage.mockReset().mockImplementation(() => file(10));
});
afterEach(async () => {
  await server?.close();
  rmSync(dir, { recursive: true });
});

const file = (size: number, type = "image/png", headers = {}) =>
  new Response("x".repeat(size), {
    headers: { "content-type": type, "content-length": `${size}`, ...headers },
  });

/** As at a start of the application: only the folder is left of the time before. */
async function open(options: Partial<MediaCacheOptions> = {}) {
  await server?.close();
  cache = createMediaCache({
    dir,
    allowedHosts: ["storage.example"],
    fetchImpl: async () => storage(),
    now: () => now,
    streamThresholdBytes: 100,
    ...options,
  });
  server = await startServer({ distDir: dir, port: 0, media: cache });
}

const ask = (key: string, source?: string, headers = {}, method = "GET") => {
  const query = source ? `?src=${encodeURIComponent(source)}&play=1` : "";
  return askLocal(server?.port ?? 0, `/__media/${encodeURIComponent(key)}${query}`, headers, method);
};

test("a video seen once plays without the service, after a restart too", async () => {
  vi.stubEnv("NODE_TLS_REJECT_UNAUTHORIZED", "0");
  const service = await start({ media_port: 0 });
  const { keys } = (await service.control("POST", "/reset")) as { keys: Record<string, { path: string }> };
  const { access } = (await service.control("POST", "/session", { user: "owner" })) as { access: string };
  const call = async (path: string) => {
    const headers = { authorization: `Bearer ${access}` };
    const answer = await fetch(`${service.url}/client-api${keys.gallery?.path}${path}`, { headers });
    return ((await answer.json()) as { data: { url: string; messages: { attachments?: Video[] }[] } }).data;
  };
  type Video = { id: string; type: string; extension: string; size: number };
  const { messages } = await call("/messages?limit=100");
  const video = messages
    .flatMap(({ attachments = [] }) => attachments)
    .find(({ type, extension }) => type === "MEDIA" && extension === "mp4");
  const { url } = await call(`/attachments/${video?.id}/url`);

  const real = { allowedHosts: ["127.0.0.1"], fetchImpl: fetch, streamThresholdBytes: undefined };
  await open(real);
  const first = await ask("video/1", url);
  await service.stop();
  vi.unstubAllEnvs();
  expect(first).toMatchObject({ status: 200, headers: { "content-type": "video/mp4" } });
  expect(first.body).toHaveLength(video?.size ?? 0);

  await open(real);
  const part = await ask("video/1", undefined, { range: "bytes=100-199" });
  expect(part).toMatchObject({
    status: 206,
    headers: {
      "content-range": `bytes 100-199/${video?.size}`,
      "x-content-type-options": "nosniff",
      "content-security-policy": "default-src 'none'; sandbox",
      "content-disposition": "attachment",
      "cache-control": "no-store",
    },
  });
  expect(part.body.equals(first.body.subarray(100, 200))).toBe(true);
});

test.each([
  ["an image with odd headers", () => file(10, "IMAGE/PNG; charset=x"), 200, "image/png", true],
  ["a page", () => file(10, "text/html"), 302, undefined, false],
  ["a drawing that can run scripts", () => file(10, "image/svg+xml"), 302, undefined, false],
  ["a way elsewhere", () => Response.redirect("https://other.example"), 302, undefined, false],
  ["an expired link", () => new Response("", { status: 403 }), 403, "text/plain; charset=utf-8", false],
  ["a broken line", () => Response.error(), 502, "text/plain; charset=utf-8", false],
  ["a film, kept while it plays", () => file(101, "video/mp4"), 302, undefined, true],
  [
    "more than the cache holds",
    () => file(1, "video/mp4", { "content-length": "3e9" }),
    302,
    undefined,
    false,
  ],
])("%s", async (_name, answer, status, type, isKept) => {
  storage.mockImplementation(() => {
    const response = answer();
    if (response.type === "error") throw new TypeError("fetch failed");
    return response;
  });
  await open();
  const got = await ask("key", LINK);
  expect([got.status, got.headers["content-type"]]).toEqual([status, type]);
  expect(got.headers.location).toBe(status === 302 ? LINK : undefined);
  await cache.idle();
  expect((await ask("key", undefined, {}, "HEAD")).status).toBe(isKept ? 200 : 404);
  expect(readdirSync(join(dir, "files"))).toHaveLength(isKept ? 2 : 0);
});

test("requests that come together share one download", async () => {
  await open();
  const answers = await Promise.all([ask("key", LINK), ask("key", `${LINK}&again`)]);
  expect(answers.map(({ status }) => status)).toEqual([200, 200]);
  expect(storage).toHaveBeenCalledOnce();
});

test.each([
  ["POST", {}, LINK, 405],
  ["GET", { "sec-fetch-site": "cross-site" }, LINK, 403],
  ["GET", { host: "127.0.0.1.evil.example" }, LINK, 403],
  ["HEAD", {}, LINK, 404],
  ["GET", {}, undefined, 404],
  ["GET", {}, "https://192.168.0.1/?X-Amz-Signature=b", 302],
  ["GET", {}, "ftp://files.storage.example/?X-Amz-Signature=b", 400],
])("%s with %o and the link %s fetches nothing", async (method, headers, link, status) => {
  await open();
  expect(await ask("key", link, headers, method)).toMatchObject({ status });
  expect(storage).not.toHaveBeenCalled();
});

test.each([
  ["https://storage.example/a?X-Amz-Signature=", true],
  ["https://A.Storage.example./a?X-Amz-Signature=b", true],
  ["https://evilstorage.example/a?X-Amz-Signature=b", false],
  ["https://storage.example.evil.example/a?X-Amz-Signature=b", false],
  ["http://storage.example/a?X-Amz-Signature=b", false],
  ["https://storage.example/a", false],
  ["", false],
])("the link %s leads to the storage: %s", (link, isAllowed) => {
  expect(isAllowedSource(link, ["storage.example"])).toBe(isAllowed);
});

test.each([
  ["bytes=0-", 1000, { start: 0, end: 999 }],
  ["bytes=-100", 1000, { start: 900, end: 999 }],
  ["bytes=500-99999", 1000, { start: 500, end: 999 }],
  ["bytes=1000-", 1000, "invalid"],
  ["bytes=5-2", 1000, "invalid"],
  ["bytes=0-", 0, "invalid"],
  ["bytes=-5", 0, "invalid"],
  ["bytes=0-1,5-6", 1000, null],
  ["bytes=-", 1000, null],
  [undefined, 1000, null],
])("the range %s of %i bytes", (header, size, range) => {
  expect(parseRange(header, size)).toEqual(range);
});

test("what was seen last stays when the space is short", async () => {
  await open();
  for (const key of ["a", "b", "c"]) {
    await ask(key, LINK);
    now += 1;
  }
  await ask("a");
  await cache.setSettings({ limitBytes: 25, keepMs: null });
  expect(await cache.stats()).toMatchObject({ count: 2, totalBytes: 20 });
  expect((await ask("b")).status).toBe(404);

  now += 3 * DAY;
  await cache.setSettings({ limitBytes: null, keepMs: 3 * DAY });
  expect(await cache.stats()).toMatchObject({ count: 1 });
  expect((await ask("a")).status).toBe(200);
});

test("a start clears away what an interrupted download left", async () => {
  await open();
  await ask("key", LINK);
  const files = join(dir, "files");
  const kept = readdirSync(files);
  for (const name of ["1", "2.0a1b2c3d.tmp", "3", "5.json"]) writeFileSync(join(files, name), "left");
  writeFileSync(join(files, "3.json"), JSON.stringify({ type: "text/html" }));
  await open();
  expect(await cache.stats()).toMatchObject({ count: 1, totalBytes: 10 });
  expect(readdirSync(files)).toEqual(kept);
});

test("a folder that can't be used still shows the picture", async () => {
  writeFileSync(join(dir, "files"), "");
  await open();
  expect(await ask("key", LINK)).toMatchObject({ status: 302 });
  rmSync(join(dir, "files"));
  mkdirSync(join(dir, "files"));
  expect(await ask("key", LINK)).toMatchObject({ status: 200 });
});

test("the settings page clears one kind and sets limits", async () => {
  await open();
  await ask("picture", LINK);
  storage.mockImplementation(() => file(20, "video/mp4"));
  await ask("video", LINK);
  listenMediaCache(cache);
  const answer = (payload: unknown) => vi.mocked(ipcMain.handle).mock.calls[0]?.[1](null as never, payload);

  expect(await answer({ op: "clear", kind: "document" })).toBeNull();
  expect(await answer({ op: "stats" })).toMatchObject({ count: 2, totalBytes: 30 });
  expect(await answer({ op: "clear", kind: "video" })).toMatchObject({
    count: 1,
    byKind: { image: { bytes: 10, count: 1 }, video: { bytes: 0, count: 0 } },
  });
  expect(await answer({ op: "set-settings", settings: { limitBytes: 0, keepMs: -5 } })).toMatchObject({
    settings: { limitBytes: 2147483648, keepMs: null },
  });
});
