import { execFileSync } from "node:child_process";
import { accessSync, constants } from "node:fs";
import { delimiter, join } from "node:path";

/** Of the programs on the PATH the first that is there. */
export function lookUp(names: readonly string[]): string | null {
  for (const folder of (process.env.PATH ?? "").split(delimiter)) {
    for (const name of names) {
      const path = join(folder, name);
      try {
        accessSync(path, constants.X_OK);
        return path;
      } catch {
        // Not there: the next one.
      }
    }
  }
  return null;
}

/** With the system's package manager. False where there is none, or it doesn't have them. */
export function installPackages(...names: string[]): boolean {
  if (!lookUp(["apt-get"])) return false;
  console.log(`Installing ${names.join(", ")} with apt-get.`);
  const sudo = process.getuid?.() === 0 ? [] : ["sudo"];
  const apt = (...args: string[]) => {
    const [command = "apt-get", ...rest] = [...sudo, "apt-get", ...args];
    execFileSync(command, rest, { stdio: ["ignore", "ignore", "inherit"] });
  };
  try {
    apt("update", "-qq");
    apt("install", "-y", "-qq", ...names);
    return true;
  } catch {
    return false;
  }
}
