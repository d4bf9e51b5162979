import type { CatalogApp, Installation } from "./records";

type Installed = Pick<Installation, "appGlobalId" | "version">;
type Offered = Pick<CatalogApp, "id" | "latestVersion">;

function versionsOf({ appGlobalId, version }: Installed, catalog: readonly Offered[]) {
  const latest = catalog.find(({ id }) => id === appGlobalId)?.latestVersion;
  return { own: version?.trim(), latest: latest?.trim() };
}

/** The market has another version than the one that runs. */
export function hasKnownUpdate(installation: Installed, catalog: readonly Offered[]): boolean {
  const { own, latest } = versionsOf(installation, catalog);
  return Boolean(own && latest) && own !== latest;
}

/** Nothing shows that the latest version runs already. */
export function mayHaveUpdate(installation: Installed, catalog: readonly Offered[]): boolean {
  const { own, latest } = versionsOf(installation, catalog);
  return Boolean(installation.appGlobalId) && !(own && own === latest);
}
