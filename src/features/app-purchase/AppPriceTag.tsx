import { appPriceBadge, formatTokenPrice, formatTokenPriceCompact } from "@/entities/apps/prices";
import type { CatalogApp } from "@/entities/apps/records";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { tokenPriceText } from "./purchasePrompt";

/** Whose plural form stands after "2,5 млн". */
const COMPACT_PRICE_PLURAL_COUNT = 1_000_000;

/** Nothing for a free app. */
export function AppPriceTag({ item, className }: { item: CatalogApp; className?: string }) {
  const { t } = useI18n();
  const badge = appPriceBadge(item);
  if (!badge) return null;
  if (badge.kind === "purchased") {
    return (
      <span data-testid="app-price" title={t("Куплено")} className="truncate text-muted-foreground text-xs">
        {t("Куплено")}
      </span>
    );
  }
  const full = tokenPriceText(badge.price);
  const compact = formatTokenPriceCompact(badge.price);
  return (
    <span
      data-testid="app-price"
      title={full}
      className={mergeClassNames("truncate font-semibold text-foreground text-ui", className)}
    >
      {compact === formatTokenPrice(badge.price) ? (
        full
      ) : (
        <>
          <span aria-hidden>
            {t("{{price}} токен", { price: compact, count: COMPACT_PRICE_PLURAL_COUNT })}
          </span>
          <span className="sr-only">{full}</span>
        </>
      )}
    </span>
  );
}
