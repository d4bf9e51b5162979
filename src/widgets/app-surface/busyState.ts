/*
 * Maps the kind of a running operation to the words laid over the app, or to null when there is
 * nothing to say.
 */
import type { AppOperation } from "@/entities/apps/operationsStore";
import { translate } from "@/shared/lib/i18n/translate";

export interface BusyState {
  label: string;
  hint?: string;
}

/** What is said over an app while something is done to it. */
export function appSurfaceBusyState(kind: AppOperation["kind"] | undefined): BusyState | null {
  // Translated on each call instead of once on import.
  const opensItself = translate("Обычно это занимает до минуты. Приложение откроется само.");
  switch (kind) {
    case "update":
      return { label: translate("Обновляем приложение…"), hint: opensItself };
    case "restart":
      return { label: translate("Перезапускаем приложение…"), hint: opensItself };
    // No hint: the shared one promises that the app will open by itself.
    case "stop":
      return { label: translate("Останавливаем приложение…") };
    case "uninstall":
      return {
        label: translate("Удаляем приложение…"),
        hint: translate("Когда удаление закончится, окно приложения закроется."),
      };
    // "start" and undefined end here too.
    default:
      return null;
  }
}
