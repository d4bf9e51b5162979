/*
 * Turns the state of the desktop updater into one translated line. Without a default branch,
 * strict type checks point out a status that has no text here.
 */
import type { DesktopUpdateState } from "@/shared/lib/desktop/updates";
import { translate } from "@/shared/lib/i18n/translate";

export function updateStatusText({ status, version = "", percent = 0, auto }: DesktopUpdateState): string {
  switch (status) {
    case "checking":
      return translate("Проверяем обновления…");
    case "latest":
      return translate("Установлена последняя версия");
    case "available":
      return translate("Доступна версия {{version}}", { version });
    case "downloading":
      // The share is rounded for display: 42.6 is shown as 43%.
      return translate("Загружается версия {{version}} — {{percent}}%", {
        version,
        percent: Math.round(percent),
      });
    case "ready":
      return translate("Версия {{version}} загружена — установится при перезапуске", { version });
    case "error":
      return translate("Не удалось проверить обновления");
    case "unsupported":
      return translate("В этой сборке обновления не проверяются");
    case "idle":
      // Only an explicit false means downloading by hand; a missing value counts as automatic.
      return auto === false
        ? translate("Новая версия скачивается по кнопке")
        : translate("Обновления загружаются сами");
  }
}
