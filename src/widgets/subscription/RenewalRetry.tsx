import { LoaderCircle } from "lucide-react";
import { formatBillingDateTime } from "@/entities/billing/subscriptionTexts";
import { billingErrorText } from "@/entities/billing/texts";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";
import { Notice } from "@/shared/ui/Notice";
import { renewalAttemptText } from "./cardTexts";
import type { SubscriptionActions } from "./useSubscriptionActions";

interface RenewalRetryProps {
  /** When the service tries again by itself. */
  nextAttemptAt: number | null;
  renewal: SubscriptionActions["renewal"];
}

export function RenewalRetry({ nextAttemptAt, renewal }: RenewalRetryProps) {
  const { t } = useI18n();
  const { charge, error, isOutdated, isRunning, result } = renewal;
  const outcome = result ? renewalAttemptText(result) : error && billingErrorText(error);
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
