// @vitest-environment jsdom
import { expect, test, vi } from "vitest";
import { attachmentImageCacheKey, countAttachmentImages, evictAttachmentImage } from "./attachmentImages";
import {
  buildDesktopMediaUrl,
  clearDesktopMediaCache,
  getDesktopMediaCacheStats,
  hasDesktopMediaCache,
  onDesktopMediaCacheCleared,
  setDesktopMediaCacheSettings,
  withDesktopMediaPlayFlag,
} from "./desktopMediaCache";
import {
  clearMediaBlobStore,
  getMediaBlob,
  getMediaBlobStoreBytes,
  putMediaBlob,
  touchMediaBlob,
} from "./mediaBlobStore";
import { acquireObjectUrl, releaseObjectUrl } from "./objectUrls";

const MB = 1024 * 1024;

test("the files that were used last stay, up to 200 MB", async () => {
  await clearMediaBlobStore();
  const { now } = Date;
  let time = now();
  vi.spyOn(Date, "now").mockImplementation(() => ++time);
  const bytes = new Blob([new Uint8Array(25 * MB)], { type: "audio/ogg" });
  for (const key of "abcdefgh") await putMediaBlob(key, bytes);
  await touchMediaBlob("a");
  await putMediaBlob("too large", new Blob([bytes, "."]));
  await putMediaBlob("i", new Blob(["."]));
  const kept = await Promise.all([..."abi"].map(async (key) => (await getMediaBlob(key))?.size));
  expect(kept).toEqual([25 * MB, undefined, 1]);
  expect(await getMediaBlobStoreBytes()).toBe(175 * MB + 1);
  expect((await getMediaBlob("a"))?.type).toBe("audio/ogg");
  await clearMediaBlobStore();
  expect(await getMediaBlobStoreBytes()).toBe(0);
});

test("a preview that comes back within ten minutes keeps its address, other bytes get a new one", () => {
  vi.useFakeTimers();
  let made = 0;
  vi.spyOn(URL, "createObjectURL").mockImplementation(() => `blob:${++made}`);
  const revoked = vi.spyOn(URL, "revokeObjectURL").mockImplementation(() => {});
  const [cat, dog] = [new Blob(["cat"]), new Blob(["doggy"])];
  const show = (blob: Blob) => acquireObjectUrl("a", blob);
  expect([show(cat), show(cat)]).toEqual(["blob:1", "blob:1"]);
  releaseObjectUrl("a");
  releaseObjectUrl("a");
  vi.advanceTimersByTime(599_000);
  expect(show(cat)).toBe("blob:1");
  vi.advanceTimersByTime(600_000);
  expect(revoked).not.toHaveBeenCalled();
  expect(show(dog)).toBe("blob:2");
  releaseObjectUrl("a");
  releaseObjectUrl("a");
  vi.advanceTimersByTime(600_000);
  expect(revoked.mock.calls).toEqual([["blob:1"], ["blob:2"]]);
  vi.useRealTimers();
});

test("the desktop's files have addresses of their own", () => {
  expect([
    buildDesktopMediaUrl("a:b"),
    withDesktopMediaPlayFlag(buildDesktopMediaUrl("a:b")),
    withDesktopMediaPlayFlag(buildDesktopMediaUrl("a:b", "https://s")),
    withDesktopMediaPlayFlag("https://s"),
    attachmentImageCacheKey("https://s/a.png?X-Amz-Signature=1#b"),
    attachmentImageCacheKey("https://s/a.png"),
  ]).toEqual([
    "/__media/a%3Ab",
    "/__media/a%3Ab?play=1",
    "/__media/a%3Ab?src=https%3A%2F%2Fs&play=1",
    "https://s",
    "https://s/a.png",
    null,
  ]);
});

test("counting pictures makes no bucket, and a picture goes whatever its signature", async () => {
  expect(await countAttachmentImages()).toBe(0);
  const pictures = new Set<string>();
  const open = vi.fn(async () => ({
    keys: async () => [...pictures],
    delete: async (key: string) => pictures.delete(key),
  }));
  vi.stubGlobal("caches", { open, has: async () => pictures.size > 0 });
  expect(await countAttachmentImages()).toBe(0);
  expect(open).not.toHaveBeenCalled();
  pictures.add("https://s/a.png").add("https://s/b.png");
  await evictAttachmentImage("https://s/a.png?X-Amz-Signature=2");
  await evictAttachmentImage("https://s/b.png");
  expect(await countAttachmentImages()).toBe(1);
});

test("what the desktop tells of its files is read with care", async () => {
  const stats = async () => ({ totalBytes: 5, byKind: { image: { bytes: 5 } }, settings: { keepMs: 0 } });
  const setSettings = () => Promise.reject(new Error("no"));
  vi.stubGlobal("qloDesktop", { isDesktop: true, mediaCache: { stats, setSettings } });
  expect(await setDesktopMediaCacheSettings({ limitBytes: 1, keepMs: null })).toBeNull();
  expect(await getDesktopMediaCacheStats()).toEqual({
    totalBytes: 5,
    byKind: { image: 5, video: 0, audio: 0, other: 0 },
    settings: { limitBytes: null, keepMs: null },
  });
});

test("pages hear that the desktop's files were deleted only when they were", async () => {
  const heard = vi.fn();
  const stop = onDesktopMediaCacheCleared(heard);
  const clear = vi.fn().mockRejectedValueOnce(new Error("no")).mockResolvedValue("?");
  expect([hasDesktopMediaCache(), await clearDesktopMediaCache()]).toEqual([false, null]);
  vi.stubGlobal("qloDesktop", { isDesktop: true, mediaCache: { clear } });
  await clearDesktopMediaCache();
  expect(heard).not.toHaveBeenCalled();
  await clearDesktopMediaCache();
  expect(heard).toHaveBeenCalledTimes(1);
  stop();
});
