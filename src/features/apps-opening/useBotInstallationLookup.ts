import { useCallback, useMemo } from "react";
import { useInstalledAppsQuery } from "@/entities/apps/queries";
import type { Installation } from "@/entities/apps/records";
import { offers } from "@/shared/config/contours";
import { normalizeWireId } from "@/shared/lib/wire/wireId";

/** Gives the installation that a bot belongs to. */
export function useBotInstallationLookup(): (botId: string) => string | undefined {
  const { data } = useInstalledAppsQuery({ enabled: offers("apps") });
  const byBot = useMemo(() => installationsByBot(data ?? []), [data]);
  return useCallback((botId) => byBot.get(normalizeWireId(botId) ?? ""), [byBot]);
}

/** Of two with the same bot the first counts. */
function installationsByBot(installations: readonly Installation[]): ReadonlyMap<string, string> {
  const byBot = new Map<string, string>();
  for (const { id, bots = [], bot } of installations) {
    for (const own of bot ? [...bots, bot] : bots) if (!byBot.has(own.id)) byBot.set(own.id, id);
  }
  return byBot;
}
