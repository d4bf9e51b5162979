import { useMemo } from "react";
import { useAppsCatalogQuery, useInstalledAppsQuery } from "@/entities/apps/queries";
import { offers } from "@/shared/config/contours";
import { type ComposerAssistantItem, composerAssistantEntries } from "./composerAssistants";

/** None where apps aren't installed one by one. */
export function useComposerAssistantApps(): readonly ComposerAssistantItem[] {
  const enabled = offers("apps");
  const { data: installations } = useInstalledAppsQuery({ enabled });
  const { data: catalog } = useAppsCatalogQuery({ enabled });
  return useMemo(
    () => (enabled ? composerAssistantEntries(installations ?? [], catalog ?? []) : []),
    [enabled, installations, catalog],
  );
}
