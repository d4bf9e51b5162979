import { useTransferDialogStore } from "@/entities/app-transfers/transferDialogStore";
import { installedAppUrl } from "@/entities/apps/addresses";
import { markAppSeen } from "@/entities/apps/newAppsStore";
import { useOpenAppStore } from "@/entities/apps/openAppStore";
import { activeTeam } from "@/entities/teams/useTeamMutation";
import { useOpenInstallation } from "@/features/apps-opening/openInstallation";
import { offers } from "@/shared/config/contours";
import { translate } from "@/shared/lib/i18n/translate";
import { appToast } from "@/shared/lib/toast";
import { openAppDialog } from "./dialogRequest";
import type { AppMenuHandlers } from "./menuEntries";
import type { InstalledAppTile } from "./tiles";
import { useAppOperations } from "./useAppOperations";

interface InstalledAppActions {
  open(tile: InstalledAppTile): void;
  handlersFor(tile: InstalledAppTile): AppMenuHandlers;
}

const tellNoAddress = () => appToast.error(translate("У приложения ещё нет адреса — контейнер не развёрнут"));

function openSettings({ id, name, app }: InstalledAppTile): void {
  const url = installedAppUrl(app, "/settings");
  if (url) {
    markAppSeen(id);
    const title = translate("Настройки — {{name}}", { name });
    useOpenAppStore.getState().open({ teamId: activeTeam(), appId: id, title, url, view: "settings" });
  } else tellNoAddress();
}

/** What a click on an app and the entries of its menu do. */
export function useInstalledAppActions(): InstalledAppActions {
  const openInstallation = useOpenInstallation();
  const { run } = useAppOperations();

  function open({ id, url, rebuild }: InstalledAppTile): void {
    // It tells until when an app is being prepared.
    if (url || rebuild) void openInstallation(id);
    else tellNoAddress();
  }

  return {
    open,
    handlersFor: (tile) => ({
      onOpen: () => open(tile),
      onOpenSettings: () => openSettings(tile),
      onOpenInfo: () => openAppDialog("details", tile),
      // The section about access is there.
      onShare: () => openAppDialog("details", tile),
      onAction: (action) => void run(tile.app, tile.name, action),
      onRemove: () => openAppDialog("remove", tile),
      onRemoveFromMe: () => openAppDialog("unshare", tile),
      onTransfer: offers("apps")
        ? () => useTransferDialogStore.getState().open({ kind: "INSTALLATIONS", itemIds: [tile.id] })
        : undefined,
    }),
  };
}
