import { useState } from "react";
import { isInstallationStopped, isRunningStatus } from "@/entities/apps/installationStates";
import { useInstallationActionMutation } from "@/entities/apps/mutations";
import { useAppOp, useAppOpsStore } from "@/entities/apps/operationsStore";
import type { Installation } from "@/entities/apps/records";
import { appsErrorText, isSubscriptionError } from "@/entities/apps/texts";
import { translate } from "@/shared/lib/i18n/translate";
import { navigateViaShell } from "@/shared/lib/routes/appNavigationStore";
import { subscriptionPath } from "@/shared/lib/routes/walletPaths";
import { appToast } from "@/shared/lib/toast";

/** So long the list may still call an app stopped that has been started. */
const LAG_MS = 20_000;

export interface AppStart {
  start(): void;
  isStarting: boolean;
  /** It was started, whatever the list says yet. */
  isAccepted: boolean;
}

/** Starts a stopped app from the place where it will open. */
export function useAppStart(
  appId: string,
  { installation, listedAt }: { installation: Installation | undefined; listedAt: number },
  onStarted: () => void,
): AppStart {
  const { mutateAsync } = useInstallationActionMutation();
  const [acceptedAt, setAcceptedAt] = useState<number | null>(null);
  const isRunning = installation !== undefined && isRunningStatus(installation);
  const isStopped = installation !== undefined && isInstallationStopped(installation);
  if (acceptedAt !== null && (isRunning || (isStopped && listedAt > acceptedAt + LAG_MS)))
    setAcceptedAt(null);

  async function start() {
    const { begin, end } = useAppOpsStore.getState();
    if (!begin(appId, "start")) return;
    try {
      await mutateAsync({ appId, action: "start" });
      setAcceptedAt(Date.now());
      onStarted();
    } catch (error) {
      const text = appsErrorText(error);
      const openPlans = () => navigateViaShell(subscriptionPath());
      if (!isSubscriptionError(error)) appToast.error(text);
      else
        appToast.withAction("error", text, { action: { label: translate("Подписка"), onClick: openPlans } });
    } finally {
      end(appId);
    }
  }
  return {
    start: () => void start(),
    isStarting: useAppOp(appId)?.kind === "start",
    isAccepted: acceptedAt !== null,
  };
}
