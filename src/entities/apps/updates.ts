import type { CatalogApp, Installation } from "./records";

type Versioned = Pick<Installation, "appGlobalId" | "version">;

/** What runs here, and what the market has; either may be unknown. Null for an app that isn't from there. */
function versionsOf({ appGlobalId, version }: Versioned, catalog: readonly CatalogApp[]) {
  if (!appGlobalId) return null;
  const latest = catalog.find(({ id }) => id === appGlobalId)?.latestVersion;
  return { own: version?.trim(), latest: latest?.trim() };
}

export function hasKnownUpdate(installation: Versioned, catalog: readonly CatalogApp[]): boolean {
  const versions = versionsOf(installation, catalog);
  return Boolean(versions?.own && versions.latest && versions.own !== versions.latest);
}

/** Nothing shows that it runs the latest version already. */
export function mayHaveUpdate(installation: Versioned, catalog: readonly CatalogApp[]): boolean {
  const versions = versionsOf(installation, catalog);
  return versions !== null && (!versions.own || versions.own !== versions.latest);
}
