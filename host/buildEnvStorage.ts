import { session } from "electron";
import { asRecord } from "../src/shared/lib/wire/fields.ts";
import { readJson, writeJson } from "./jsonFile.ts";
import { userFile } from "./place.ts";
import { BUILD_ENV } from "./server/buildEnv.ts";
import { host } from "./state.ts";

/** A test build and a public one share a folder, but no session: the other's data goes before a page sees it. */
export async function enforceBuildEnvStorage(): Promise<void> {
  const marker = userFile("desktop-env.json");
  const previous = asRecord(readJson(marker))?.env ?? null;
  if (previous !== null && previous !== BUILD_ENV) {
    try {
      await session.defaultSession.clearStorageData({ storages: ["localstorage", "indexdb", "cookies"] });
    } catch (error) {
      // With the old marker the next start tries again.
      host.log("app", "storage not cleared", { reason: String(error) });
      return;
    }
  }
  writeJson(marker, { env: BUILD_ENV });
}
