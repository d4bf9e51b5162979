import { LoaderCircle } from "lucide-react";
import type { SubscriptionState } from "@/entities/billing/records";
import { formatBillingDateTime } from "@/entities/billing/subscriptionTexts";
import { billingErrorText } from "@/entities/billing/texts";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";
import { Notice } from "@/shared/ui/Notice";
import { renewalAttemptText } from "./cardTexts";
import type { SubscriptionActions } from "./useSubscriptionActions";

interface RenewalRetryProps {
  state: SubscriptionState;
  renewal: SubscriptionActions["renewal"];
}

/** A renewal that has failed, and what came of trying again. */
export function RenewalRetry({ state: { canRetryRenewal, nextAttemptAt }, renewal }: RenewalRetryProps) {
  const { t } = useI18n();
  const { charge, error, isOutdated, isRunning, result } = renewal;
  const outcome = result ? renewalAttemptText(result) : error && billingErrorText(error);
  // The bank may be at it still, or have forgotten the card.
  if (!canRetryRenewal) return result && <p role="status">{outcome}</p>;
  return (
    <Notice
      tone="destructive"
      title={t("Не удалось списать оплату за продление")}
      action={
        <Button
          size="sm"
          className="max-md:h-touch"
          disabled={isRunning || isOutdated}
          aria-busy={isRunning}
          onClick={charge}
        >
          {isRunning && <LoaderCircle aria-hidden className="animate-spin" />}
          {isRunning ? t("Списываем…") : t("Попробовать ещё раз")}
        </Button>
      }
    >
      {nextAttemptAt === null
        ? t("Пополните карту и попробуйте ещё раз — или оплатите следующий срок по ссылке.")
        : t("Пополните карту и попробуйте ещё раз. Следующая автоматическая попытка — {{moment}}.", {
            moment: formatBillingDateTime(nextAttemptAt),
          })}
      {outcome && (
        <span role="alert" className="mt-1 block font-medium">
          {outcome}
        </span>
      )}
    </Notice>
  );
}
