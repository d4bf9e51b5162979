import { isBrowserOffline } from "./useIsOnline";

const LIMIT_MS = 5000;
/** The script in the head of our pages reads it. */
const OWN_MARK = "qlo-theme";

/**
 * Whether the site that this page came from can be reached. To the browser a network is there also when it leads nowhere,
 * or answers everything with a page of its own.
 */
export async function doesSiteAnswer(): Promise<boolean> {
  if (isBrowserOffline()) return false;
  try {
    const signal = AbortSignal.timeout(LIMIT_MS);
    const answer = await fetch("/", { cache: "no-store", signal });
    return answer.ok && (await answer.text()).includes(OWN_MARK);
  } catch {
    return false;
  }
}
