import { join } from "node:path";
import { asRecord } from "../../src/shared/lib/wire/fields.ts";
import { readJson } from "../jsonFile.ts";

export type BuildEnv = "production" | "develop";

/** The variable counts even when it is empty. Packaged test builds carry the answer in their manifest. */
export function readBuildEnv(variable: string | undefined, readManifest: () => unknown): BuildEnv {
  return (variable ?? readManifest()) === "develop" ? "develop" : "production";
}

/** The manifest lies beside the built file of this module. */
const readManifestEnv = () => asRecord(readJson(join(import.meta.dirname, "package.json")))?.qloDesktopEnv;

export const BUILD_ENV = readBuildEnv(process.env.QLO_DESKTOP_ENV, readManifestEnv);
