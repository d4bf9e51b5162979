import { isSafeRedirectPath } from "@/shared/lib/safeUrl";
import { readLocal, writeLocal } from "@/shared/lib/storage/localStore";

const KEY = "qlo:lastLocation";

/** Links that do something once, and places that one gets to anyway. */
const isWorthKeeping = (path: string) =>
  path !== "" && path !== "/" && path !== "/login" && !/^\/(call|invite|teams\/keys)\//.test(path);

/** Where the user was last, for who opens the sign-in page while signed in. A sign-out forgets it. */
export function writeLastLocation(path: string): void {
  if (isWorthKeeping(path)) writeLocal(KEY, path);
}

export function readLastLocation(): string | null {
  const path = readLocal(KEY);
  return path && isSafeRedirectPath(path) && isWorthKeeping(path) ? path : null;
}
