import { isBrowserOffline } from "./useIsOnline";

const LIMIT_MS = 5000;

/** Whether the site that this page came from can be reached; a network that leads nowhere also counts as one. */
export async function doesSiteAnswer(): Promise<boolean> {
  if (isBrowserOffline()) return false;
  try {
    const signal = AbortSignal.timeout(LIMIT_MS);
    return (await fetch("/", { method: "HEAD", cache: "no-store", signal })).ok;
  } catch {
    return false;
  }
}
