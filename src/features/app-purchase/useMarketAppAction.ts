/*
 * Works out, for each app in a list, its state, the viewer's own installations and the single
 * button to show. `viewOf` reads the installed apps and hands the state to `actionOf`, which picks
 * updating, opening or launching. Launches go through one `useAppPurchaseFlow`, whose prompt and
 * answers are passed on so that the list can show the question beside its buttons. The builder
 * goes round that flow and is created by its own mutation.
 */
import { useNavigate } from "react-router";
import { appDisplayName } from "@/entities/apps/addresses";
import { BUILDER_NAME, useCreateBuilderBridge } from "@/entities/apps/mutations";
import { useAppOpsStore } from "@/entities/apps/operationsStore";
import { useInstalledAppsQuery } from "@/entities/apps/queries";
import type { CatalogApp, Installation } from "@/entities/apps/records";
import { appsErrorText } from "@/entities/apps/texts";
import { useAppOperations } from "@/features/apps/useAppOperations";
import { useOpenInstallation } from "@/features/apps-opening/openInstallation";
import { translate } from "@/shared/lib/i18n/translate";
import { purchasePath } from "@/shared/lib/routes/walletPaths";
import { appToast } from "@/shared/lib/toast";
import {
  type CatalogAppInstallState,
  catalogAppInstallState,
  outdatedInstallationsOf,
  ownInstallationsOf,
} from "./installState";
import type { AppPurchasePrompt } from "./purchasePrompt";
import { useAppPurchaseFlow } from "./useAppPurchaseFlow";

/** What an app of the market is to the viewer. */
export interface MarketAppView {
  state: CatalogAppInstallState;
  own: Installation[];
  /** The one thing to do with it; null while that isn't known, and where its page has to be opened. */
  action: { label: string; isBusy: boolean; run(): void } | null;
}

interface MarketAppAction {
  viewOf(item: CatalogApp): MarketAppView;
  installPrompt: AppPurchasePrompt | null;
  /**
   * True while the question on screen is about an app that is already being launched. Confirming
   * closes the question first, so it doesn't stay open for the launch it starts.
   */
  isInstallPending: boolean;
  cancelInstall(): void;
  confirmInstall(): void;
}

/** For whatever lists apps of the market: their buttons, and the question that `AppPurchaseDialog` shows. */
export function useMarketAppAction(): MarketAppAction {
  const navigate = useNavigate();
  const { data } = useInstalledAppsQuery();
  // The empty list lets states be computed while nothing has loaded; `viewOf` checks `data` itself
  // before it offers an action.
  const installations = data ?? [];
  const ops = useAppOpsStore((state) => state.ops);
  const operations = useAppOperations();
  const openInstallation = useOpenInstallation();
  const flow = useAppPurchaseFlow({ onTopUp: () => void navigate(purchasePath()) });
  const builder = useCreateBuilderBridge({
    onError: (error) =>
      appToast.error(
        appsErrorText(
          error,
          translate("Не удалось создать builder — сервер вернул ошибку, попробуйте позже"),
        ),
      ),
  });

  function actionOf(item: CatalogApp, state: CatalogAppInstallState): MarketAppView["action"] {
    // With several own installations, the first in the list is the one that gets opened.
    const [own] = ownInstallationsOf(installations, item.id);
    switch (state) {
      case "outdated": {
        // One press updates every outdated installation. The button is busy as soon as one of them
        // has an operation: with two outdated and one being updated, it already shows as busy.
        const outdated = outdatedInstallationsOf(installations, item);
        return {
          label: translate("apps.update"),
          isBusy: outdated.some(({ id }) => ops[id]),
          run() {
            for (const app of outdated) operations.run(app, appDisplayName(app), "update");
          },
        };
      }
      case "installed":
        // Without an installation of the viewer's own there is nothing to open directly, hence no
        // action.
        return own
          ? { label: translate("Открыть"), isBusy: false, run: () => void openInstallation(own.id) }
          : null;
      default: {
        // Everybody has one builder, which comes without a purchase.
        const isBusy = item.isBuilder ? builder.isPending : flow.isLaunching(item);
        // A price of null gives the label for launching, a price of 50 the one for buying. While
        // busy, the label below replaces either.
        const label = flow.priceOf(item) === null ? translate("Запустить") : translate("Купить");
        return {
          label: isBusy ? translate("Запускаем…") : label,
          isBusy,
          // `begin` just asks; the request is sent after the viewer confirms. The builder is
          // requested at once.
          run: () => (item.isBuilder ? builder.mutate(BUILDER_NAME) : flow.begin(item)),
        };
      }
    }
  }

  return {
    viewOf(item) {
      // State and own installations are returned even before the list has loaded, when they are
      // those of a viewer with nothing installed.
      const state = catalogAppInstallState(installations, item);
      const own = ownInstallationsOf(installations, item.id);
      // Without the list, an app that runs already would be launched once more.
      return { state, own, action: data ? actionOf(item, state) : null };
    },
    installPrompt: flow.prompt,
    isInstallPending: flow.prompt !== null && flow.isLaunching(flow.prompt.item),
    cancelInstall: flow.cancel,
    confirmInstall: flow.confirm,
  };
}
