import { useMemo } from "react";
import { useInstalledAppsQuery } from "@/entities/apps/queries";

export type AppAvatars = ReadonlyMap<string, string>;

/** By installation, of those that have a picture. */
export function useInstalledAppAvatars(): AppAvatars {
  const { data: apps } = useInstalledAppsQuery();
  return useMemo(
    () => new Map(apps?.flatMap(({ id, avatarUrl }) => (avatarUrl ? [[id, avatarUrl] as const] : []))),
    [apps],
  );
}
