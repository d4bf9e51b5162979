import type { ServiceKind } from "../service/data/world.ts";

/** What `VITE_CONTOUR` is for a service of the kind "registry": its client is a build of its own. */
export const REGISTRY_CONTOUR = "legacy";

export const buildFolder = (kind: ServiceKind = "fixed") =>
  (process.env.DIST ?? "dist") + (kind === "registry" ? "-registry" : "");
