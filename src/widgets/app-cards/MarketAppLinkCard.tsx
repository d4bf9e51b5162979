/*
 * Shows a recommended market app with its price or popularity and a button that launches it in
 * place. The catalogue supplies the app where it can; otherwise a click on the fallback button
 * sets `isWanted`, which starts a request for this one app. When the answer is there, an effect
 * runs the action that the click was meant for, or reports the error. Name, author and description
 * come from the message throughout, so the card can be read before anything has loaded.
 */
import { Check, LoaderCircle } from "lucide-react";
import { memo, type ReactNode, useEffect, useEffectEvent, useState } from "react";
import { useAppsCatalogQuery, useCatalogAppQuery } from "@/entities/apps/queries";
import type { MarketCardTag } from "@/entities/apps/shareCards";
import { appsErrorText } from "@/entities/apps/texts";
import { AppPriceTag } from "@/features/app-purchase/AppPriceTag";
import { AppPurchaseDialog } from "@/features/app-purchase/AppPurchaseDialog";
import { MarketActionButton } from "@/features/app-purchase/MarketActionButton";
import { useMarketAppAction } from "@/features/app-purchase/useMarketAppAction";
import { ApiError } from "@/shared/lib/http/ApiError";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { formatGroupedInteger } from "@/shared/lib/money/formatMoney";
import { appToast } from "@/shared/lib/toast";
import { Button } from "@/shared/ui/Button";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { AppCardHead } from "./AppCardHead";

interface MarketAppLinkCardProps {
  tag: MarketCardTag;
  onOpenPage: (appGlobalId: string) => void;
  className?: string;
}

/** An app of the market that somebody recommends: it can be launched right here. */
export const MarketAppLinkCard = memo(function MarketAppLinkCard({
  tag,
  onOpenPage,
  className,
}: MarketAppLinkCardProps) {
  const { t } = useI18n();
  const { appGlobalId, name, author, description } = tag;
  // `viewOf` gives an app's state and its action; the rest drives the purchase dialog at the end
  // of the card.
  const { viewOf, ...purchase } = useMarketAppAction();
  const { data: catalog, isPending } = useAppsCatalogQuery();
  const listed = catalog?.find(({ id }) => id === appGlobalId);
  // The list may lack it. Then it is asked for when somebody wants it.
  const [isWanted, setWanted] = useState(false);
  // Cards that nobody clicks send no request of their own, however many a chat holds.
  const asked = useCatalogAppQuery(appGlobalId, { enabled: isWanted && !listed });
  const item = listed ?? asked.data;
  const view = item && viewOf(item);

  // An effect event sees the latest view and error without making them dependencies, so the effect
  // doesn't run again whenever `viewOf` returns a new object.
  const goOn = useEffectEvent(() => {
    if (view?.action) {
      // The wish is taken back before the action runs, so one click launches once, even if the
      // action becomes unavailable and available again.
      setWanted(false);
      view.action.run();
    } else if (asked.error) {
      // Dropping the wish enables the button again, and another click can ask anew.
      setWanted(false);
      // A 404 means that the app can't be had, so it gets its own words; other errors are
      // described by their cause.
      const isGone = asked.error instanceof ApiError && asked.error.status === 404;
      appToast.error(
        isGone
          ? t("Приложение недоступно")
          : appsErrorText(asked.error, t("Не удалось загрузить приложение")),
      );
    }
  });
  // An error counts only when no request is running, so a new try isn't reported as failed while
  // it is still under way.
  const canGoOn = Boolean(view?.action) || (asked.isError && !asked.isFetching);
  useEffect(() => {
    if (isWanted && canGoOn) goOn();
  }, [isWanted, canGoOn]);

  // An app not yet owned shows its price if it has one, an installed one says so, and the others
  // show how often they were launched. A free app with state "none" therefore falls through to the
  // count.
  function drawFact(): ReactNode {
    if (!item || !view) return null;
    if (view.state === "none" && item.price > 0) return <AppPriceTag item={item} />;
    if (view.state === "installed") {
      return (
        <>
          <Check aria-hidden className="size-3.5 text-success" />
          {t("Уже у вас")}
        </>
      );
    }
    return t("Запустили: {{n}}", { n: formatGroupedInteger(item.installationsCount) });
  }
  function drawAction(): ReactNode {
    if (item && view) {
      // A builder app that isn't installed gets no button here; its page still opens from the head
      // of the card.
      if (view.state === "none" && item.isBuilder) return null;
      return (
        <MarketActionButton
          view={view}
          size="sm"
          className="max-md:h-touch"
          onOpenPage={() => onOpenPage(appGlobalId)}
        />
      );
    }
    // Stands in until the app is known. It waits for the catalogue, which may hold the app and
    // make a separate request needless, and it stays disabled after a click so that the wish isn't
    // made twice.
    return (
      <Button
        size="sm"
        className="max-md:h-touch"
        disabled={isWanted || isPending}
        aria-busy={isWanted}
        onClick={() => setWanted(true)}
      >
        {isWanted && <LoaderCircle aria-hidden className="animate-spin" />}
        {t("Запустить")}
      </Button>
    );
  }

  return (
    <div
      data-market-app-card=""
      className={mergeClassNames(
        "flex w-full max-w-[400px] flex-col gap-2.5 rounded-xl bg-card p-3",
        className,
      )}
    >
      <button
        type="button"
        aria-label={t("Открыть «{{name}}» в маркетплейсе", { name })}
        onClick={() => onOpenPage(appGlobalId)}
        className="rounded-lg text-start outline-none focus-visible:focus-ring"
      >
        <AppCardHead
          appId={appGlobalId}
          avatarUrl={item?.avatarUrl}
          name={name}
          subtitle={[t("Приложение"), author].filter(Boolean).join(" · ")}
          description={description}
          descriptionClassName="line-clamp-2"
        />
      </button>
      <div className="flex min-h-7 items-center justify-between gap-2 pl-14">
        <span className="flex min-w-0 items-center gap-1 truncate text-muted-foreground text-xs">
          {drawFact()}
        </span>
        {drawAction()}
      </div>
      <AppPurchaseDialog
        prompt={purchase.installPrompt}
        isPending={purchase.isInstallPending}
        onCancel={purchase.cancelInstall}
        onConfirm={purchase.confirmInstall}
      />
    </div>
  );
});
