import { readTab, removeTab, writeTab } from "@/shared/lib/storage/tabStore";

export type LoginEntryMode = "choice" | "web";

const STORAGE_KEY = "qlo.login-entry.v1";

/** A reload shows the last panel again; a new tab starts from the choice. */
export function readLoginEntry(): "web" | null {
  return readTab(STORAGE_KEY) === "web" ? "web" : null;
}

export function writeLoginEntry(mode: LoginEntryMode): void {
  if (mode === "web") writeTab(STORAGE_KEY, mode);
  else removeTab(STORAGE_KEY);
}

/** Whoever has the application already, or an account to go back to, needs no choice. */
export function initialLoginEntryMode({
  isDesktopApp,
  hasReturnAccount,
  storedEntry,
}: {
  isDesktopApp: boolean;
  hasReturnAccount: boolean;
  storedEntry: "web" | null;
}): LoginEntryMode {
  return isDesktopApp || hasReturnAccount || storedEntry === "web" ? "web" : "choice";
}
