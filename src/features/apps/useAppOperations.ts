import { type QueryClient, useQueryClient } from "@tanstack/react-query";
import type { InstallationAction } from "@/entities/apps/api";
import { installedAppsCache } from "@/entities/apps/cache";
import { activeRebuild, isInstallationStopped } from "@/entities/apps/installationStates";
import { useInstallationActionMutation, useUninstallMutation } from "@/entities/apps/mutations";
import { useOpenAppStore } from "@/entities/apps/openAppStore";
import { type AppOperation, useAppOpsStore } from "@/entities/apps/operationsStore";
import { rebuildHint, rebuildTitle } from "@/entities/apps/rebuildTexts";
import type { Installation } from "@/entities/apps/records";
import { appsErrorText, isSubscriptionError } from "@/entities/apps/texts";
import { translate } from "@/shared/lib/i18n/translate";
import { navigateViaShell } from "@/shared/lib/routes/appNavigationStore";
import { subscriptionPath } from "@/shared/lib/routes/walletPaths";
import { appToast } from "@/shared/lib/toast";
import { appBusyText, operationTexts } from "./operationTexts";

interface Callbacks {
  onSuccess?(): void;
  onError?(): void;
}

interface AppOperations {
  /** Both give false, and only say why, while something is done to the same installation. */
  run(app: Installation, name: string, action: InstallationAction, callbacks?: Callbacks): boolean;
  uninstall(app: Installation, name: string, callbacks?: Callbacks): boolean;
}

/** One for each installation, whose text becomes the outcome. */
const toastIdOf = ({ id }: Installation) => `app-op:${id}`;

/** An app that stood still stays so after an update. */
export const isToRunAfter = (action: InstallationAction, app: Installation): boolean =>
  action !== "stop" && !(action === "update" && isInstallationStopped(app));

function tellFailure(toastId: string, error: unknown, text: string): void {
  const openPlans = {
    label: translate("Подписка"),
    onClick: () => navigateViaShell(subscriptionPath(), null),
  };
  const action = isSubscriptionError(error) ? openPlans : undefined;
  appToast.settle(toastId, "error", appsErrorText(error, text), undefined, action);
}

/** A second click on the same thing is no question. */
function begin({ id }: Installation, name: string, kind: AppOperation["kind"]): boolean {
  const running = useAppOpsStore.getState().ops[id]?.kind;
  if (running && running !== kind) appToast.info(appBusyText(running, name));
  return useAppOpsStore.getState().begin(id, kind);
}

/** Starts, stops, updates and removes installed apps. They go on when the screen that asked is closed. */
export function useAppOperations(): AppOperations {
  const client = useQueryClient();
  const { mutateAsync: act } = useInstallationActionMutation();
  const { mutateAsync: uninstall } = useUninstallMutation();
  const { settle, end } = useAppOpsStore.getState();

  async function finish(app: Installation, name: string, action: InstallationAction, callbacks: Callbacks) {
    const toastId = toastIdOf(app);
    const { done, slow, failed } = operationTexts(action, name);
    try {
      const result = await act({ appId: app.id, action });
      void installedAppsCache.refetchDetailNow(client, app.id);
      callbacks.onSuccess?.();
      const rebuild = activeRebuild(result);
      if (rebuild) {
        appToast.settle(toastId, "info", rebuildTitle(name), rebuildHint(rebuild));
        return;
      }
      settle(app.id);
      const isSeen = await isShown(client, app.id, isToRunAfter(action, app));
      appToast.settle(toastId, isSeen ? "success" : "info", isSeen ? done : slow);
    } catch (error) {
      tellFailure(toastId, error, failed);
      void installedAppsCache.refetchDetailNow(client, app.id);
      callbacks.onError?.();
    } finally {
      end(app.id);
    }
  }

  async function remove(app: Installation, name: string, callbacks: Callbacks) {
    const toastId = toastIdOf(app);
    try {
      const { areBotsLeft } = await uninstall(app.id);
      useOpenAppStore.getState().close(app.id);
      const done = translate("«{{name}}» удалено", { name });
      if (areBotsLeft) {
        const notice = translate("Бота приложения не удалось убрать из всех чатов и команд.");
        appToast.settle(toastId, "warning", done, notice);
      } else appToast.settle(toastId, "success", done);
      callbacks.onSuccess?.();
    } catch (error) {
      tellFailure(toastId, error, translate("Не удалось удалить «{{name}}»", { name }));
      callbacks.onError?.();
    } finally {
      end(app.id);
    }
  }

  return {
    run(app, name, action, callbacks = {}) {
      if (!begin(app, name, action)) return false;
      const { progress, hint } = operationTexts(action, name);
      appToast.progress(toastIdOf(app), progress, hint);
      void finish(app, name, action, callbacks);
      return true;
    },
    uninstall(app, name, callbacks = {}) {
      if (!begin(app, name, "uninstall")) return false;
      appToast.progress(toastIdOf(app), translate("Удаляем «{{name}}»…", { name }));
      void remove(app, name, callbacks);
      return true;
    },
  };
}

/** Whether the list shows it in time. */
const isShown = (client: QueryClient, id: string, isRunning: boolean) =>
  installedAppsCache.waitForInstallRunning(client, id, isRunning).catch(() => false);
