import type { ServiceKind } from "../service/data/world.ts";
import { bin, run } from "./steps.ts";

// Off unless it is asked for: here everybody has documents.
process.env.VITE_DOCUMENTS_UI ??= "true";

/** What `VITE_CONTOUR` is for a service of the kind "registry": its client is a build of its own. */
export const REGISTRY_CONTOUR = "legacy";

/** With it the journeys try pushes as well, which other builds don't take. The values only have to be there. */
const REGISTRY_BUILD = {
  VITE_CONTOUR: REGISTRY_CONTOUR,
  VITE_ENABLE_PUSH_NOTIFICATIONS: "true",
  VITE_PUSH_API_KEY: "key",
  VITE_PUSH_AUTH_DOMAIN: "push.test",
  VITE_PUSH_PROJECT_ID: "quillo",
  VITE_PUSH_STORAGE_BUCKET: "push.test",
  VITE_PUSH_SENDER_ID: "1",
  VITE_PUSH_APP_ID: "1:1:web:1",
  VITE_PUSH_VAPID_KEY: "BA",
};

/** Where a client is built: one for each kind of service, and the page that runs single parts on made-up data. */
export const buildFolder = (client: ServiceKind | "kit" = "fixed") =>
  (process.env.DIST ?? "dist") + (client === "fixed" ? "" : `-${client}`);

/** All that the journeys visit. */
export function buildForJourneys(): Promise<boolean[]> {
  const vite = (name: string, outDir: string, env = {}) =>
    run(name, bin("vite"), ["build", "--bypass-lock", "--emptyOutDir", "--outDir", outDir], { env });
  return Promise.all([
    vite("production build", buildFolder()),
    vite("build for several workspaces", buildFolder("registry"), REGISTRY_BUILD),
    run("build of the kit", process.execPath, ["--import", "tsx", "scripts/buildKit.ts"]),
  ]);
}
