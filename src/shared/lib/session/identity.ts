import { getCurrentContour } from "@/shared/config/contours";
import { createAbortError } from "../async/abort";
import { readAccessToken } from "../storage/accessToken";
import { readJwtUserId } from "./jwt";

const ANONYMOUS = "anonymous";

function readStoredUserId(): string | null {
  const access = readAccessToken();
  return access && readJwtUserId(access);
}

/** Names the signed-in user of this region, the same before and after a renewal of the tokens. */
export function sessionIdentityKey(): string {
  return `qlo-rq-${getCurrentContour().jurisdiction}-${readStoredUserId() || ANONYMOUS}`;
}

export function isAnonymousIdentityKey(key: string): boolean {
  return key.endsWith(`-${ANONYMOUS}`);
}

/** Whose data the page holds. The stored tokens don't tell: another tab may have changed the account. */
let owner: string | null = null;

/** For a page that begins, or begins anew. */
export function claimPage(): string {
  owner = sessionIdentityKey();
  return owner;
}

export const pageOwner = (): string =>
  owner === null || isAnonymousIdentityKey(owner) ? claimPage() : owner;

/** Until this page has reloaded, what it still has to say is not in the other one's name. */
export function throwIfOthersSession(): void {
  const userId = readStoredUserId();
  if (userId && owner && !isAnonymousIdentityKey(owner) && !owner.endsWith(`-${userId}`)) {
    throw createAbortError();
  }
}
