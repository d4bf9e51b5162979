/*
 * Offers ready-made token packs in the viewer's currency, each a button that leads to its purchase
 * page. The currency is settled first, then the packs are loaded for it, and discounts are worked
 * out from those that have a price. Below the packs stands a link for an amount of one's own, or a
 * plain top-up button when there are no packs to show. Viewers known to have no subscription are
 * also advised to begin with one.
 */
import { useNavigate } from "react-router";
import { tokenCountText } from "@/entities/billing/amountText";
import { useCurrencyChoice } from "@/entities/billing/currency";
import { packageDiscounts } from "@/entities/billing/offers";
import { useTokenPackagesQuery } from "@/entities/billing/queries";
import { useSubscriptionContract } from "@/entities/billing/subscription";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { formatMinorCurrency } from "@/shared/lib/money/formatMoney";
import { purchasePath } from "@/shared/lib/routes/walletPaths";
import { Badge } from "@/shared/ui/Badge";
import { Button } from "@/shared/ui/Button";
import { PageCard } from "@/shared/ui/settings/PageCard";
import { SkeletonLine } from "@/shared/ui/skeleton/Skeleton";
import { SkeletonRegion } from "@/shared/ui/skeleton/SkeletonRegion";

/**
 * Widths of the skeleton's rows. They double as React keys, so each must differ from the others.
 */
const PLACEHOLDERS = ["w-28", "w-24", "w-32"];

/** Tokens that can be bought with a click or two. */
export function TokenPacks() {
  const { t } = useI18n();
  const navigate = useNavigate();
  const { state } = useSubscriptionContract();
  const { currency, isLoading: isChoosing } = useCurrencyChoice();
  // Waits for the currency, so that no request goes out for one that may still change.
  const packages = useTokenPackagesQuery(currency, { enabled: !isChoosing });
  // A disabled query isn't fetching and doesn't count as loading, so the choice of currency has to
  // be added here. Without it the card would show its empty state for a moment before the packs
  // are asked for.
  const isLoading = isChoosing || packages.isLoading;
  // Drops packs without a price, which could be neither labelled nor compared. Writing the price
  // back into the copy also tells TypeScript that it is present from here on.
  const packs = (packages.data?.items ?? []).flatMap((pack) =>
    pack.price ? [{ ...pack, price: pack.price }] : [],
  );
  // Runs on the filtered list, so a pack that isn't shown has no part in the discounts.
  const discounts = packageDiscounts(packs);

  // The advice to subscribe waits until the subscription state is known, so it doesn't flash for
  // subscribers during loading. The button at the bottom depends on the packs: while they load or
  // when there are some, it is a quiet link to a custom amount; after loading with none, which
  // includes a failed request, it becomes the main way to top up.
  return (
    <PageCard
      aria-label={t("Докупить токены")}
      data-settings-row={t("Докупить токены")}
      className="flex flex-col"
    >
      <h3 className="font-semibold">{t("Докупить токены")}</h3>
      <p className="mt-1 text-muted-foreground text-xs">
        {t(
          "Если токенов подписки не хватит до конца срока. Купленные токены не сгорают и тратятся в приложениях и ИИ-ассистентах.",
        )}
      </p>
      {state && !state.term && (
        <p className="mt-2 text-ui">
          {t("Начните с подписки: в неё уже входят токены на месяц, а без неё приложения не работают.")}
        </p>
      )}
      {isLoading ? (
        <SkeletonRegion label={t("Загружаем…")} className="mt-2">
          {PLACEHOLDERS.map((width) => (
            <div key={width} className="flex h-11 items-center justify-between">
              <SkeletonLine className={width} />
              <SkeletonLine className="w-16" />
            </div>
          ))}
        </SkeletonRegion>
      ) : (
        <div className="-mx-2 mt-2">
          {packs.map(({ id, tokens, price }) => {
            // Looked up by pack id; a pack that the map doesn't hold gets no badge.
            const discount = discounts.get(id);
            return (
              <button
                key={id}
                type="button"
                onClick={() => void navigate(purchasePath({ packageId: id }))}
                className="flex min-h-11 w-full flex-wrap items-center gap-x-2 rounded-lg px-2 text-start outline-none transition-colors duration-hover hover:bg-accent focus-visible:focus-field"
              >
                <span className="font-medium">{tokenCountText(tokens)}</span>
                {discount && (
                  <Badge className="bg-success-soft text-success">
                    {t("Выгода {{percent}}%", { percent: discount })}
                  </Badge>
                )}
                <span className="ml-auto text-muted-foreground">
                  {formatMinorCurrency(price.currencyAmount, price.currency)}
                </span>
              </button>
            );
          })}
        </div>
      )}
      <div className="mt-auto pt-3">
        {!isLoading && packs.length === 0 ? (
          <Button className="max-md:h-touch max-md:w-full" onClick={() => void navigate(purchasePath())}>
            {t("Пополнить")}
          </Button>
        ) : (
          <Button
            variant="link"
            className="h-auto px-0 max-md:-my-3 max-md:h-touch"
            onClick={() => void navigate(purchasePath({ custom: true }))}
          >
            {t("Другая сумма")}
          </Button>
        )}
      </div>
    </PageCard>
  );
}
