import { sleepWithSignal } from "@/shared/lib/async/abort";
import { isBrowserOffline } from "@/shared/lib/platform/useIsOnline";
import { waitForOnline } from "@/shared/lib/platform/waitForOnline";
import { abortUpload, completeUpload, createUpload, getUpload, requestUploadPartUrls } from "./api";
import { acquirePartSlot } from "./partSlots";
import { putPart } from "./putPart";

const RETRY_DELAYS_MS = [1000, 2000, 4000, 8000, 16_000, 30_000];

/** What the engine needs of the world around it. */
export const defaultLargeUploadDeps = {
  api: {
    create: createUpload,
    requestPartUrls: requestUploadPartUrls,
    get: getUpload,
    complete: completeUpload,
    abort: abortUpload,
  },
  putPart,
  acquireSlot: acquirePartSlot,
  sleep: sleepWithSignal,
  isOnline: () => !isBrowserOffline(),
  waitForOnline,
  now: () => Date.now(),
  retryDelay: largeUploadRetryDelay,
};

export type LargeUploadDeps = typeof defaultLargeUploadDeps;

/** Spread a little, so that clients cut off together don't come back together. */
function largeUploadRetryDelay(attempt: number): number {
  const step = Math.min(Math.max(attempt, 1), RETRY_DELAYS_MS.length) - 1;
  return Math.round((RETRY_DELAYS_MS[step] ?? 0) * (0.8 + Math.random() * 0.4));
}
