/*
 * Carries a launch from the first question to the opened app. `begin` sets a prompt, `confirm`
 * clears it and acts on its step, and `launch` sends the install request. When that request is
 * refused, `promptAfter` may turn the error into the next prompt, which goes through `confirm`
 * again. The set of running launches is shared between screens through `./launches`, while the
 * prompt and the newly learnt prices belong to one use of the hook.
 */
import { useQueryClient } from "@tanstack/react-query";
import { useEffect, useRef, useState } from "react";
import { appDisplayName } from "@/entities/apps/addresses";
import { activeRebuild } from "@/entities/apps/installationStates";
import { useInstallApp } from "@/entities/apps/mutations";
import { priceToPay } from "@/entities/apps/prices";
import type { CatalogApp } from "@/entities/apps/records";
import {
  appsErrorText,
  isInsufficientFundsError,
  isPlanLimitError,
  isSubscriptionRequiredError,
  parsePlanLimit,
  priceChangedTo,
} from "@/entities/apps/texts";
import { billingCache } from "@/entities/billing/cache";
import { useViewerUuid } from "@/entities/users/viewerStore";
import { useOpenInstallation } from "@/features/apps-opening/openInstallation";
import { translate } from "@/shared/lib/i18n/translate";
import { navigateViaShell } from "@/shared/lib/routes/appNavigationStore";
import { subscriptionPath } from "@/shared/lib/routes/walletPaths";
import { appToast } from "@/shared/lib/toast";
import { beginLaunch, useIsLaunching } from "./launches";
import { showLaunchNotice } from "./launchNotice";
import type { AppPurchasePrompt } from "./purchasePrompt";

/** Launches apps of the market: asks first, and makes each refusal that has a way out the next question. */
export function useAppPurchaseFlow({ onTopUp }: { onTopUp: () => void }) {
  const client = useQueryClient();
  const viewerId = useViewerUuid();
  const openInstallation = useOpenInstallation();
  const { mutateAsync: install } = useInstallApp();
  // Null while nothing is asked; one question at a time.
  const [prompt, setPrompt] = useState<AppPurchasePrompt | null>(null);
  /** What the service has asked last, by app: the market's list may still tell the old price. */
  const [newPrices, setNewPrices] = useState<Readonly<Record<string, number>>>({});
  const isLaunching = useIsLaunching();
  // A launch takes up to minutes. By then the viewer may be elsewhere, or asked about another app.
  const isFree = useRef(false);
  // True while the hook is mounted and asks nothing. `launch` reads the ref after its await,
  // because the `prompt` in its closure would be the one from the render that started it.
  useEffect(() => {
    isFree.current = prompt === null;
    return () => {
      isFree.current = false;
    };
  }, [prompt]);

  function priceOf(item: CatalogApp): number | null {
    // A null from `priceToPay` wins over any remembered price. Otherwise the remembered one
    // replaces it: a listed 50 with 70 remembered gives 70, and with 0 remembered gives null.
    const price = priceToPay(item, viewerId);
    // The app may have become free.
    return price && ((newPrices[item.id] ?? price) || null);
  }

  async function launch(item: CatalogApp, agreedPrice: number | null): Promise<void> {
    // Claimed before the first await, so a second launch of the same app in the same team stops
    // here without a request.
    const end = beginLaunch(item.id);
    if (!end) return;
    try {
      const result = await install({ appGlobalId: item.id, agreedPrice });
      // The launch went through, so the price remembered for this app is dropped and the listed
      // one counts again.
      setNewPrices(({ [item.id]: _, ...others }) => others);
      showLaunchNotice(appDisplayName(item), result);
      // Opens the app unless the viewer has left or faces another question, no installation id
      // came back, or a rebuild is still active.
      if (isFree.current && result.installationId && !activeRebuild(result)) {
        void openInstallation(result.installationId);
      }
    } catch (error) {
      const price = priceChangedTo(error);
      // Remembered even if no question can be shown now, so the next `begin` asks with the current
      // price.
      if (price !== null) setNewPrices((known) => ({ ...known, [item.id]: price }));
      // A question already on screen isn't replaced; the refusal becomes a toast instead.
      const next = isFree.current ? promptAfter(error, item) : null;
      if (next) setPrompt(next);
      else {
        const failed = translate("Не удалось запустить «{{name}}»", { name: appDisplayName(item) });
        appToast.error(appsErrorText(error, failed));
      }
    } finally {
      // Runs after success and failure alike. Without it the app would stay marked as being
      // launched.
      end();
      // Done after a failed paid attempt too; launches with no agreed price leave the wallet as it
      // is.
      if (agreedPrice) billingCache.refetchWallet(client);
    }
  }

  return {
    prompt,
    isLaunching: ({ id }: CatalogApp) => isLaunching(id),
    /** Null when it costs the viewer nothing. */
    priceOf,
    begin(item: CatalogApp): void {
      const price = priceOf(item);
      setPrompt(price ? { step: "purchase", item, price } : { step: "notice", item });
    },
    cancel: () => setPrompt(null),
    confirm(): void {
      if (!prompt) return;
      // Cleared before launching, so that a refusal finds the screen free and can ask the next
      // question. The code below still uses the prompt of this render.
      setPrompt(null);
      if (prompt.step === "insufficientFunds") onTopUp();
      else if (prompt.step === "notice") void launch(prompt.item, null);
      else if ("price" in prompt) void launch(prompt.item, prompt.price);
      else navigateViaShell(subscriptionPath(), null);
    },
  };
}

/** Null: the viewer can't do anything about it. */
export function promptAfter(error: unknown, item: CatalogApp): AppPurchasePrompt | null {
  // A new price is looked at first: 70 asks again with that price, while 0 falls back to the plain
  // notice, since there is nothing left to buy.
  const price = priceChangedTo(error);
  if (price !== null) return price > 0 ? { step: "priceChanged", item, price } : { step: "notice", item };
  if (isSubscriptionRequiredError(error)) return { step: "subscriptionRequired", item };
  if (isPlanLimitError(error)) return { step: "installationLimit", item, limit: parsePlanLimit(error) };
  return isInsufficientFundsError(error) ? { step: "insufficientFunds", item } : null;
}
