import { type QueryClient, useQueryClient } from "@tanstack/react-query";
import { useCallback } from "react";
import { appDisplayName, installedAppUrl } from "@/entities/apps/addresses";
import { activeRebuild } from "@/entities/apps/installationStates";
import { markAppSeen } from "@/entities/apps/newAppsStore";
import { useOpenAppStore } from "@/entities/apps/openAppStore";
import { findInstallation } from "@/entities/apps/queries";
import { rebuildHint, rebuildTitle } from "@/entities/apps/rebuildTexts";
import type { Installation } from "@/entities/apps/records";
import { appsErrorText } from "@/entities/apps/texts";
import { activeTeam } from "@/entities/teams/useTeamMutation";
import { focusDetachedWindowIfOpen } from "@/shared/lib/detachedWindow/detachedWindowStore";
import { ToldError } from "@/shared/lib/http/failureText";
import { translate } from "@/shared/lib/i18n/translate";
import { type AppScreen, DEFAULT_APP_SCREEN, joinAppScreen } from "@/shared/lib/routes/appScreens";
import { appToast } from "@/shared/lib/toast";
import { normalizeWireId } from "@/shared/lib/wire/wireId";

/**
 * Opens an app beside the workspace; one that is open already, also in a window of its own, is shown as it was left.
 * False when it can't.
 */
export function useOpenInstallation(): (installationId: string) => Promise<boolean> {
  const client = useQueryClient();
  return useCallback((id) => openInstallation(client, { installationId: id }), [client]);
}

/** The same on one of its screens, which an open app is led to. */
export function useOpenInstallationScreen(): (installationId: string, screen: AppScreen) => Promise<boolean> {
  const client = useQueryClient();
  return useCallback((id, screen) => openInstallation(client, { installationId: id, screen }), [client]);
}

interface AppToOpen {
  installationId: string;
  screen?: AppScreen;
  /** Its settings count too, when they were shown last. */
  isAsLeft?: boolean;
  /** Whoever has gone elsewhere meanwhile isn't led back. */
  signal?: AbortSignal;
}

export async function openInstallation(
  client: QueryClient,
  { installationId, screen = DEFAULT_APP_SCREEN, isAsLeft = false, signal }: AppToOpen,
): Promise<boolean> {
  const id = normalizeWireId(installationId) ?? installationId;
  const { resume, open } = useOpenAppStore.getState();
  const isNamed = screen.path !== "/" || screen.query !== "" || screen.hash !== "";
  const isOpen = () => (isAsLeft && resume(id)) || focusDetachedWindowIfOpen("app", id) || resume(id, "app");
  if (!isNamed && isOpen()) return true;
  try {
    const teamId = activeTeam();
    const installation = await needInstallation(client, id);
    if (signal?.aborted) return false;
    const address = installedAppUrl(installation);
    if (!address) {
      tellNoAddress(installation);
      return false;
    }
    const title = appDisplayName(installation);
    open({ teamId, appId: id, title, url: joinAppScreen(address, screen), view: "app" });
    markAppSeen(id);
    return true;
  } catch (error) {
    if (!signal?.aborted) {
      appToast.error(appsErrorText(error, translate("Не удалось открыть приложение")));
    }
    return false;
  }
}

async function needInstallation(client: QueryClient, id: string): Promise<Installation> {
  const installation = await findInstallation(client, id);
  if (installation === undefined) throw new ToldError(translate("Не удалось открыть приложение"));
  if (installation === null) throw new ToldError(translate("Нет доступа к приложению"));
  return installation;
}

/** Nothing has failed: it only takes its time, and how long is known while it is being prepared. */
function tellNoAddress(installation: Installation): void {
  const rebuild = activeRebuild(installation);
  if (!rebuild) appToast.info(translate("У приложения ещё нет адреса"));
  else appToast.info(rebuildTitle(appDisplayName(installation)), { description: rebuildHint(rebuild) });
}
