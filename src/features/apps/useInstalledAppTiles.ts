import { useMemo } from "react";
import { useAppsCatalogQuery, useInstalledAppsQuery, useSharedAppRoles } from "@/entities/apps/queries";
import type { CatalogApp, Installation } from "@/entities/apps/records";
import { type InstalledAppGroups, splitInstalledApps } from "./tiles";

interface InstalledAppTiles {
  groups: InstalledAppGroups;
  isLoading: boolean;
  error: unknown;
  refetch(): void;
}

const NO_INSTALLATIONS: readonly Installation[] = [];
const NO_CATALOG: readonly CatalogApp[] = [];

/** The installed apps of the workspace, for whoever shows them. */
export function useInstalledAppTiles(): InstalledAppTiles {
  const { data: installations = NO_INSTALLATIONS, isLoading, error, refetch } = useInstalledAppsQuery();
  const { data: catalog = NO_CATALOG } = useAppsCatalogQuery();
  const roles = useSharedAppRoles(installations);
  const groups = useMemo(
    () => splitInstalledApps(installations, catalog, roles),
    [installations, catalog, roles],
  );
  return { groups, isLoading, error, refetch: () => void refetch() };
}
