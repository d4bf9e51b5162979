import { getCurrentContour } from "@/shared/config/contours";
import { readAccessToken } from "../storage/accessToken";
import { readJwtUserId } from "./jwt";

const ANONYMOUS = "anonymous";

/** Names the signed-in user of this region, the same before and after a renewal of the tokens. */
export function sessionIdentityKey(): string {
  const access = readAccessToken();
  const userId = access && readJwtUserId(access);
  return `qlo-rq-${getCurrentContour().jurisdiction}-${userId || ANONYMOUS}`;
}

export function isAnonymousIdentityKey(key: string): boolean {
  return key.endsWith(`-${ANONYMOUS}`);
}
