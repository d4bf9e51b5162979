import { LoaderCircle } from "lucide-react";
import { useId } from "react";
import { type AcquiringChoice, acquiringLabel } from "@/entities/billing/acquirings";
import type { PurchaseKind, SubscriptionOverview, SubscriptionPlan } from "@/entities/billing/records";
import { formatPlanPrice } from "@/entities/billing/subscriptionTexts";
import { billingErrorText } from "@/entities/billing/texts";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { formatGroupedInteger } from "@/shared/lib/money/formatMoney";
import { moneyToNumber } from "@/shared/lib/money/money";
import { Button } from "@/shared/ui/Button";
import { Checkbox } from "@/shared/ui/Checkbox";
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogTitle } from "@/shared/ui/Dialog";
import { useIsSheet } from "@/shared/ui/dialogs/useIsSheet";
import { ChoiceSegment } from "@/shared/ui/pickers/ChoiceSegment";
import { SheetContent } from "@/shared/ui/Sheet";
import { SumRow } from "@/shared/ui/settings/SumRow";
import { checkoutStartText, checkoutTermText, checkoutTitle } from "./checkoutTexts";

interface CheckoutDialogProps {
  isOpen: boolean;
  plan: SubscriptionPlan;
  kind: PurchaseKind;
  overview: SubscriptionOverview;
  choice: AcquiringChoice;
  onAcquiringChange(code: string): void;
  autorenew: boolean;
  onAutorenewChange(isOn: boolean): void;
  isPaying: boolean;
  error: unknown;
  onPay(): void;
  onClose(): void;
}

/** What is bought, when it begins and what it costs. */
export function CheckoutDialog(props: CheckoutDialogProps) {
  const { isOpen, isPaying, onClose } = props;
  const isSheet = useIsSheet(isOpen);
  return (
    <Dialog open={isOpen} onOpenChange={(open) => !open && !isPaying && onClose()}>
      {isSheet ? (
        <SheetContent
          side="bottom"
          showCloseButton={false}
          className="max-h-dvh overflow-y-auto rounded-t-2xl p-4 pb-[max(1rem,env(safe-area-inset-bottom))]"
        >
          <Checkout {...props} />
        </SheetContent>
      ) : (
        <DialogContent showCloseButton={false} className="p-5 sm:max-w-110">
          <Checkout {...props} />
        </DialogContent>
      )}
    </Dialog>
  );
}

function Checkout({
  plan,
  kind,
  overview,
  choice: { acquiring, needsChoice, options },
  onAcquiringChange,
  autorenew,
  onAutorenewChange,
  isPaying,
  error,
  onPay,
  onClose,
}: CheckoutDialogProps) {
  const { t } = useI18n();
  const id = useId();
  const { limits, term } = overview;
  const termEndsAt = term?.endsAt ?? null;
  const price = formatPlanPrice(plan.price);
  const isBelowLimit = kind === "PREPAY" && plan.maxRunningApps < limits.maxRunningApps;
  return (
    <>
      <div>
        <DialogTitle className="pr-0 font-semibold">{checkoutTitle(kind, plan)}</DialogTitle>
        <DialogDescription className="mt-1 text-ui">{checkoutStartText(kind, termEndsAt)}</DialogDescription>
      </div>
      <dl className="flex flex-col gap-2">
        <SumRow label={t("Срок")}>{checkoutTermText(kind, plan, termEndsAt)}</SumRow>
        <TokenRows plan={plan} kind={kind} overview={overview} />
        <SumRow isTotal label={t("К оплате")}>
          {price ?? "—"}
        </SumRow>
      </dl>
      {isBelowLimit && (
        <p className="text-ui text-warning">
          {t(
            "У «{{plan}}» предел — до {{value}} приложений одновременно: когда срок начнётся, лишние остановятся.",
            { plan: plan.name, value: plan.maxRunningApps },
          )}
        </p>
      )}
      {options.length > 1 && (
        <div className="flex flex-wrap items-center justify-between gap-2">
          {t("Способ оплаты")}
          <ChoiceSegment
            label={t("Способ оплаты")}
            items={options.map((code) => ({ value: code, label: acquiringLabel(code) }))}
            value={acquiring ?? ""}
            onChange={onAcquiringChange}
            disabled={isPaying}
          />
        </div>
      )}
      {overview.canAutorenew && (
        <div className="flex gap-2.5">
          <Checkbox
            id={id}
            aria-describedby={`${id}-help`}
            checked={autorenew}
            onCheckedChange={onAutorenewChange}
            disabled={isPaying}
            className="mt-0.5"
          />
          <div>
            <label htmlFor={id} className="font-medium">
              {t("Продлевать автоматически")}
            </label>
            <p id={`${id}-help`} className="text-muted-foreground text-xs">
              {t(
                "Карта сохранится у платёжного сервиса, следующий срок спишем с неё за сутки до конца текущего. Выключить можно в любой момент.",
              )}
            </p>
          </div>
        </div>
      )}
      {needsChoice && <p className="text-muted-foreground text-ui">{t("Выберите способ оплаты")}</p>}
      {error !== null && (
        <p role="alert" className="text-destructive text-ui">
          {billingErrorText(error)}
        </p>
      )}
      <div>
        <DialogFooter>
          <Button variant="outline" disabled={isPaying} onClick={onClose}>
            {t("Отмена")}
          </Button>
          <Button disabled={!price || acquiring === null || isPaying} aria-busy={isPaying} onClick={onPay}>
            {isPaying && <LoaderCircle aria-hidden className="animate-spin" />}
            {price ? t("Оплатить {{price}}", { price }) : t("Оплатить")}
          </Button>
        </DialogFooter>
        <p className="mt-2.5 text-end text-muted-foreground text-xs">
          {t("Оплата проходит на странице банка.")}
        </p>
      </div>
    </>
  );
}

/** A higher plan takes over what is left of the running one. */
function TokenRows({ plan, kind, overview }: Pick<CheckoutDialogProps, "plan" | "kind" | "overview">) {
  const { t } = useI18n();
  const left = overview.parts ? moneyToNumber(overview.parts.subscription) : 0;
  if (kind !== "UPGRADE" || left <= 0) {
    return <SumRow label={t("Токенов за срок")}>{formatGroupedInteger(plan.tokens)}</SumRow>;
  }
  const current = overview.term?.plan.name;
  return (
    <>
      <SumRow label={t("Токены «{{plan}}»", { plan: plan.name })}>{formatGroupedInteger(plan.tokens)}</SumRow>
      <SumRow label={current ? t("Остаток «{{plan}}»", { plan: current }) : t("Остаток текущего срока")}>
        + {formatGroupedInteger(Math.floor(left))}
      </SumRow>
      <SumRow label={t("Станет токенов подписки")}>
        {formatGroupedInteger(plan.tokens + Math.floor(left))}
      </SumRow>
    </>
  );
}
