import { readFileSync } from "node:fs";
import { dirname, join } from "node:path";

export type BuildEnv = "production" | "develop";

/** The variable counts even when it is empty. Packaged test builds carry the answer in their manifest. */
export function readBuildEnv(variable: string | undefined, readManifest: () => unknown): BuildEnv {
  return (variable ?? readManifest()) === "develop" ? "develop" : "production";
}

function readManifestEnv(folder = import.meta.dirname): unknown {
  try {
    return JSON.parse(readFileSync(join(folder, "package.json"), "utf8")).qloDesktopEnv;
  } catch {
    const parent = dirname(folder);
    return parent === folder ? undefined : readManifestEnv(parent);
  }
}

export const BUILD_ENV = readBuildEnv(process.env.QLO_DESKTOP_ENV, readManifestEnv);
