import { removeRegionStorage } from "./privateStorage";
import { resetAppState } from "./resetAppState";

const LIMIT_MS = 500;

/** Before a change of region or account, which replaces the page: nothing of the old one may reach the next. */
export async function wipeForJurisdictionSwitch(nextUserId?: string | null): Promise<void> {
  const emptied = resetAppState(nextUserId);
  removeRegionStorage();
  await Promise.race([
    Promise.all([emptied, clearCacheStorage().catch(() => {})]),
    new Promise((resolve) => setTimeout(resolve, LIMIT_MS)),
  ]);
}

/** Answers and pages that a service worker kept. */
async function clearCacheStorage(): Promise<void> {
  if (typeof caches === "undefined") return;
  const names = (await caches.keys()).filter((name) => /^(api-cache|navigation-cache)/.test(name));
  await Promise.all(names.map((name) => caches.delete(name)));
}
