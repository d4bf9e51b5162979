import { isInstallationStopped } from "@/entities/apps/installationStates";
import type { Installation } from "@/entities/apps/records";
import { translate } from "@/shared/lib/i18n/translate";

/** Those that take a place of the viewer's plan. */
export const countRunningOwnedApps = (apps: readonly Installation[]): number =>
  apps.filter((app) => app.isOwner !== false && !isInstallationStopped(app)).length;

export const appSlotsText = (running: number, max: number): string =>
  running >= max
    ? translate("Работают {{running}} из {{max}} — мест нет", { running, max })
    : translate("Работают {{running}} из {{max}}", { running, max });
