/*
 * Lays out the heading, the currency slot and a PlanRow for each plan. From the overview it works
 * out which row is current, which comes next, which is the best value and which may stand out. An
 * empty list is replaced by a note, while the heading and the currency slot stay.
 */
import type { ReactNode } from "react";
import { bestValueOffer } from "@/entities/billing/offers";
import type { PurchaseKind, SubscriptionOverview, SubscriptionPlan } from "@/entities/billing/records";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { PlanRow } from "./PlanRow";

interface PlansListProps {
  overview: SubscriptionOverview;
  /** Chooses the currency of the prices. */
  currencySlot: ReactNode;
  disabled: boolean;
  onChoose(plan: SubscriptionPlan, kind: PurchaseKind): void;
}

export function PlansList({
  overview: { plans, term, waiting },
  currencySlot,
  disabled,
  onChoose,
}: PlansListProps) {
  const { t } = useI18n();
  // Null doesn't switch recommendations off: every plan after the current one is then recommended.
  const best = bestValueOffer(plans);
  // Waiting terms from other sources get no badge. Of several paid ones, the first in the list
  // counts.
  const nextId = waiting.find(({ source }) => source === "PAYMENT")?.plan.id;
  // Gives -1 without a running term, or when its plan isn't listed; every row then comes after it.
  // With four plans and current at 1, rows 2 and 3 can be recommended, but neither is if the best
  // value is row 0.
  const current = plans.findIndex(({ id }) => id === term?.plan.id);
  return (
    <section aria-labelledby="subscription-plans" className="pt-3">
      <div className="mb-3 flex items-end justify-between gap-4 px-1 max-md:flex-col max-md:items-start">
        <div>
          <h2 id="subscription-plans" className="font-semibold text-base">
            {t("Планы подписки")}
          </h2>
          <p className="text-muted-foreground text-xs">
            {t(
              "С подпиской приложения работают: в неё входят токены на месяц, запуск приложений и хранилище.",
            )}
          </p>
        </div>
        {currencySlot}
      </div>
      {plans.length === 0 ? (
        <p className="px-1 text-muted-foreground text-ui">{t("Планов пока нет — загляните позже")}</p>
      ) : (
        <>
          <ul className="@container divide-y rounded-2xl bg-card shadow-card">
            {plans.map((plan, index) => (
              <PlanRow
                key={plan.id}
                plan={plan}
                isCurrent={index === current}
                isNext={plan.id === nextId}
                isBest={plan.id === best}
                isRecommended={index > current && (best === null || plan.id === best)}
                disabled={disabled}
                onChoose={onChoose}
              />
            ))}
          </ul>
          <p className="mt-3 px-1 text-muted-foreground text-xs">
            {t("Токены подписки сгорают в конце срока; купленные и бонусные — не сгорают.")}
          </p>
        </>
      )}
    </section>
  );
}
