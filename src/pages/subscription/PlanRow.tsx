/*
 * Shows one plan as a list item: its name with badges, what it includes, its price and up to two
 * purchase buttons. The plan itself says which kinds of purchase are open, and the order of
 * PURCHASE_KINDS decides which of them gets the main button. Without an open kind or a price, a
 * short explanation takes the place of the buttons. A press only reports the plan and the kind to
 * the caller.
 */
import { PURCHASE_KINDS, type PurchaseKind, type SubscriptionPlan } from "@/entities/billing/records";
import {
  formatPlanPrice,
  purchaseKindActionLabel,
  subscriptionRefusalText,
} from "@/entities/billing/subscriptionTexts";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { formatGroupedInteger } from "@/shared/lib/money/formatMoney";
import { Badge } from "@/shared/ui/Badge";
import { Button } from "@/shared/ui/Button";

interface PlanRowProps {
  plan: SubscriptionPlan;
  /**
   * Wins over isNext: a plan that is both gets only the badge of the current plan. It also changes
   * the label of the main button.
   */
  isCurrent: boolean;
  /** The next term has this plan, and is paid. */
  isNext: boolean;
  isBest: boolean;
  /** The plan's button may catch the eye. */
  isRecommended: boolean;
  disabled: boolean;
  onChoose(plan: SubscriptionPlan, kind: PurchaseKind): void;
}

export function PlanRow({
  plan,
  isCurrent,
  isNext,
  isBest,
  isRecommended,
  disabled,
  onChoose,
}: PlanRowProps) {
  const { t } = useI18n();
  // The price can be missing although a kind is open. The row then shows a dash, and says that the
  // plan isn't sold in this currency.
  const { name, price, purchase, tokens } = plan;
  // Filtering the constant, not the plan's own list, keeps the order the same whatever order the
  // plan names its kinds in. One open kind leaves second undefined and hides the lower button;
  // none leaves both undefined and shows the refusal text. The lower button always speaks of the
  // next term, so PURCHASE_KINDS must keep such a kind after the others.
  const [first, second] = PURCHASE_KINDS.filter((kind) => purchase.kinds.includes(kind));
  return (
    <li className="flex min-h-22 flex-wrap items-center gap-x-5 gap-y-2 px-5 py-4 @max-lg:flex-col @max-lg:items-stretch max-md:px-4">
      <div className="min-w-0 flex-1">
        <h3 className="flex flex-wrap items-center gap-2 font-semibold text-message">
          {name}
          {isCurrent && <Badge variant="secondary">{t("Текущий план")}</Badge>}
          {isNext && !isCurrent && <Badge variant="secondary">{t("Следующий срок")}</Badge>}
          {isBest && <Badge className="bg-success-soft text-success">{t("Выгоднее всего")}</Badge>}
        </h3>
        <p className="mt-0.5 font-medium text-ui">
          {t("{{price}} токен", { price: formatGroupedInteger(tokens), count: tokens })}
        </p>
        <p className="text-muted-foreground text-xs">
          {t("до {{value}} приложений одновременно", { value: plan.maxRunningApps })}
          {" · "}
          {t("{{size}} ГБ хранилища", { size: plan.storageGigabytes })}
        </p>
      </div>
      <p className="text-end font-semibold text-message @max-lg:text-start">
        {formatPlanPrice(price) ?? "—"}
        <span className="block font-normal text-muted-foreground text-xs">
          {t("за {{count}} день", { count: plan.termDays })}
        </span>
      </p>
      <div className="flex w-46 flex-col items-stretch gap-1 @max-lg:w-full">
        {first && price ? (
          <>
            <Button
              variant={isRecommended ? "default" : "outline"}
              className="max-md:h-touch"
              disabled={disabled}
              onClick={() => onChoose(plan, first)}
            >
              {purchaseKindActionLabel(first, isCurrent)}
            </Button>
            {second && (
              <Button
                variant="ghost"
                size="sm"
                className="text-muted-foreground max-md:h-touch"
                disabled={disabled}
                onClick={() => onChoose(plan, second)}
              >
                {t("Со следующего срока")}
              </Button>
            )}
          </>
        ) : (
          <p className="text-muted-foreground text-xs">
            {first ? t("В этой валюте план не продаётся") : subscriptionRefusalText(purchase)}
          </p>
        )}
      </div>
    </li>
  );
}
