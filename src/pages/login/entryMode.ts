export type LoginEntryMode = "choice" | "web";

const STORAGE_KEY = "qlo.login-entry.v1";

/** A reload shows the last panel again; a new tab starts from the choice. */
export function readLoginEntry(): "web" | null {
  try {
    return sessionStorage.getItem(STORAGE_KEY) === "web" ? "web" : null;
  } catch {
    return null;
  }
}

export function writeLoginEntry(mode: LoginEntryMode): void {
  try {
    if (mode === "web") sessionStorage.setItem(STORAGE_KEY, mode);
    else sessionStorage.removeItem(STORAGE_KEY);
  } catch {
    // Then a reload starts from the beginning.
  }
}

/** Who has the application already, or an account to go back to, needs no choice. */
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
