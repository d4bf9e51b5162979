import { installPackages, lookUp } from "./systemPrograms.ts";

const NAMES = ["firefox-esr", "firefox"];

/** The browser of the FIREFOX variable, else of the PATH, else from the system's package manager. */
export function findFirefox(): string | null {
  const find = () => process.env.FIREFOX || lookUp(NAMES);
  return find() ?? (installPackages("firefox-esr") ? find() : null);
}
