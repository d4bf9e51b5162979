import { readEntryWorkspace } from "@/entities/teams/workspaceEntry";
import { toPageAddress } from "@/shared/lib/routes/pageAddress";
import { isSafeRedirectPath } from "@/shared/lib/safeUrl";
import { readLocal, writeLocal } from "@/shared/lib/storage/localStore";

const KEY = "qlo:lastLocation";

/** Not the links that do something once, nor the places that one gets to anyway. */
const isWorthKeeping = (path: string) =>
  path !== "" && path !== "/" && path !== "/login" && !/^\/(call|invite|teams\/keys)\//.test(path);

/** Where the user was last, for who opens the sign-in page while signed in. */
export const lastLocationStore = {
  write(path: string): void {
    if (isWorthKeeping(path)) writeLocal(KEY, toPageAddress(path, readEntryWorkspace()));
  },
  read(): string | null {
    const path = readLocal(KEY);
    return path && isSafeRedirectPath(path) && isWorthKeeping(path) ? path : null;
  },
};
