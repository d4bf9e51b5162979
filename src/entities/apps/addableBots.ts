import { useMemo } from "react";
import { getApiTarget } from "@/shared/config/apiBase";
import { useInstalledAppsQuery } from "./queries";
import type { Installation } from "./records";

/** The bots that others may take into their chats: the owner of an app can forbid it, for himself too. */
export function addableBotIds(installations: readonly Installation[]): ReadonlySet<string> {
  const willing = installations.filter(({ allowsAddingBots }) => allowsAddingBots !== false);
  return new Set(willing.flatMap(({ bot, bots = [] }) => (bot ? [...bots, bot] : bots)).map(({ id }) => id));
}

/** Nobody while the apps are loading. Where apps aren't installed one by one, every bot may come. */
export function useAddableBotsFilter(): (botId: string) => boolean {
  const hasInstalledApps = getApiTarget().kind === "fixed";
  const { data } = useInstalledAppsQuery({ enabled: hasInstalledApps });
  return useMemo(() => {
    const ids = addableBotIds(data ?? []);
    return (id) => !hasInstalledApps || ids.has(id);
  }, [data, hasInstalledApps]);
}
