/*
 * Shows the token packages as a radio group of tiles, with one more tile for an amount of one's
 * own. The choice isn't kept here: the parent passes the selected id and gets the new one through
 * callbacks. Discounts are worked out for the whole list at once and then looked up by package. A
 * skeleton of the same grid stands in while the packages load.
 */
import { Check } from "lucide-react";
import { type ReactNode, useId } from "react";
import { packageDiscounts } from "@/entities/billing/offers";
import type { TokenPackage } from "@/entities/billing/records";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { formatGroupedInteger, formatMinorCurrency } from "@/shared/lib/money/formatMoney";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { Skeleton, SkeletonLine } from "@/shared/ui/skeleton/Skeleton";
import { SkeletonRegion } from "@/shared/ui/skeleton/SkeletonRegion";

interface PackageChoiceProps {
  packages: readonly TokenPackage[];
  /** Null: an amount of one's own. */
  selectedId: string | null;
  /**
   * Gets the package's id. The tile for one's own amount reports through onCustom instead, as it
   * has no id.
   */
  onSelect(id: string): void;
  onCustom(): void;
  disabled: boolean;
}

export function PackageChoice({ packages, selectedId, onSelect, onCustom, disabled }: PackageChoiceProps) {
  const { t } = useI18n();
  // Serves as the name of the radio inputs and as the base of the caption's id. Being unique to
  // the instance, it keeps two such groups on one page from unchecking each other.
  const name = useId();
  const discounts = packageDiscounts(packages);
  return (
    <div role="radiogroup" aria-labelledby={`${name}-caption`}>
      <p id={`${name}-caption`} className="mb-2 font-medium text-muted-foreground text-xs">
        {t("Пакет токенов")}
      </p>
      <div className="grid grid-cols-2 gap-2">
        {packages.map((pack) => {
          // Undefined for a package without an entry, whose tile then has no line about savings.
          const discount = discounts.get(pack.id);
          // A package without a price stays in the grid but can't be picked, and says so in place
          // of the price.
          return (
            <Tile
              key={pack.id}
              group={name}
              isChosen={pack.id === selectedId}
              disabled={disabled || !pack.price}
              onChoose={() => onSelect(pack.id)}
              title={t("{{tokens}} токенов", { tokens: formatGroupedInteger(pack.tokens) })}
            >
              {pack.name && <span className="text-muted-foreground text-xs">{pack.name}</span>}
              <span className="mt-0.5 text-muted-foreground text-ui">
                {pack.price
                  ? formatMinorCurrency(pack.price.currencyAmount, pack.price.currency)
                  : t("Нет цены в этой валюте")}
              </span>
              {discount && (
                <span className="font-medium text-success text-xs">
                  {t("Выгода {{percent}}%", { percent: discount })}
                </span>
              )}
            </Tile>
          );
        })}
        <Tile
          group={name}
          isChosen={selectedId === null}
          disabled={disabled}
          onChoose={onCustom}
          title={t("Другое количество")}
          className="col-span-2 min-h-12 justify-center"
        />
      </div>
    </div>
  );
}

/**
 * The blocks have the 78 px that a tile has at least, in the same two columns, so the layout moves
 * little when the packages arrive.
 */
export function PackagesSkeleton() {
  const { t } = useI18n();
  return (
    <SkeletonRegion label={t("Загружаем…")}>
      <SkeletonLine size="xs" className="w-24" lineClassName="mb-2" />
      <div className="grid grid-cols-2 gap-2">
        {["a", "b", "c", "d"].map((key) => (
          <Skeleton key={key} className="h-[78px] rounded-xl" />
        ))}
      </div>
    </SkeletonRegion>
  );
}

interface TileProps {
  group: string;
  title: string;
  /**
   * Drives the input's checked state, so the tile changes only when the parent passes a new value.
   */
  isChosen: boolean;
  disabled: boolean;
  onChoose(): void;
  className?: string;
  children?: ReactNode;
}

/**
 * The label wraps the input, so a click anywhere on the tile picks it. The input is hidden from
 * sight but not removed, which keeps focus and arrow keys working. The borders and the dimming
 * follow its state through the has-* classes, and choosing the tile that is already checked fires
 * no change.
 */
const Tile = ({ group, title, isChosen, disabled, onChoose, className, children }: TileProps) => (
  <label
    className={mergeClassNames(
      "relative flex min-h-[78px] cursor-pointer flex-col rounded-xl border border-input px-3.5 py-2.5 transition-colors duration-hover hover:bg-accent",
      "has-checked:border-primary has-checked:bg-primary-soft has-checked:ring-1 has-checked:ring-primary has-checked:ring-inset has-focus-visible:focus-ring has-disabled:pointer-events-none has-disabled:opacity-45",
      className,
    )}
  >
    <input
      type="radio"
      name={group}
      checked={isChosen}
      disabled={disabled}
      onChange={onChoose}
      className="sr-only"
    />
    <span className="flex items-center justify-between gap-2 font-semibold">
      {title}
      {isChosen && (
        <Check
          aria-hidden
          className="size-4 shrink-0 text-primary max-md:absolute max-md:right-3 max-md:bottom-3"
        />
      )}
    </span>
    {children}
  </label>
);
