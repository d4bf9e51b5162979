import type { InstallResult } from "@/entities/apps/api";
import { activeRebuild } from "@/entities/apps/installationStates";
import { rebuildHint, rebuildTitle } from "@/entities/apps/rebuildTexts";
import { translate } from "@/shared/lib/i18n/translate";
import { appToast } from "@/shared/lib/toast";

/** After an app was launched, or when it has to be prepared first. */
export function showLaunchNotice(name: string, result: InstallResult): void {
  const rebuild = activeRebuild(result);
  if (rebuild) {
    appToast.settle(`app-install:${rebuild.id}`, "info", rebuildTitle(name), rebuildHint(rebuild));
    return;
  }
  appToast.settle(
    `app-install:${result.installationId ?? name}`,
    "success",
    translate("«{{name}}» запущено", { name }),
    translate("Работает в Quillo, на сервере — на компьютер ничего не скачивалось"),
  );
}
