// @vitest-environment jsdom
import { expect, test, vi } from "vitest";
import { getMediaBlobStoreBytes, putMediaBlob } from "@/shared/lib/media-cache/mediaBlobStore";
import { clearStorage, freedBytes, loadStorageUsage, type StorageUsage } from "./storageUsage";

/**
 * Shorthands for a usage of either kind. In the application one, all bytes count as pictures,
 * since freedBytes looks only at the total.
 */
const web = (images: number, voiceBytes: number): StorageUsage => ({ kind: "web", images, voiceBytes });
const application = (totalBytes: number): StorageUsage => ({
  kind: "desktop",
  stats: {
    totalBytes,
    byKind: { image: totalBytes, video: 0, audio: 0, other: 0 },
    settings: { limitBytes: null, keepMs: null },
  },
});

// Each row gives a usage before, one after and the result. 500 less 20 is 480. Three pictures gone
// free 0 known bytes, yet that is a success, unlike null, which stands for a failed clearing.
test.each([
  ["what is gone counts", application(500), application(20), 480],
  ["pictures have no known size", web(3, 0), web(0, 0), 0],
  ["there was nothing to clear", web(0, 0), web(0, 0), 0],
  ["all of it is still there", web(3, 500), web(3, 500), null],
  ["the application gives no answer", application(500), null, null],
])("clearing the memory: %s", (_what, before, after, freed) => {
  expect(freedBytes(before, after)).toBe(freed);
});

// The stub reports 500 bytes of its own, and the stored blob of five characters adds 5, hence 505
// both in the total and under audio. Clearing must empty both places, so the blob store is asked
// separately at the end.
test("in the desktop application the voice messages that its pages keep count, and go with the rest", async () => {
  let onDisk = 500;
  const stats = async () => ({ totalBytes: onDisk, byKind: { audio: { bytes: onDisk } }, settings: {} });
  const clear = () => {
    onDisk = 0;
    return stats();
  };
  vi.stubGlobal("qloDesktop", { isDesktop: true, mediaCache: { stats, clear } });
  await putMediaBlob("voice", new Blob(["12345"]));
  expect(await loadStorageUsage()).toMatchObject({ stats: { totalBytes: 505, byKind: { audio: 505 } } });
  expect(await clearStorage()).toMatchObject({ stats: { totalBytes: 0, byKind: { audio: 0 } } });
  expect(await getMediaBlobStoreBytes()).toBe(0);
});
