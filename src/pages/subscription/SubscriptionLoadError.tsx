/*
 * Turns a failed load of the subscription into a message for the viewer. Two known causes get
 * their own explanation without a retry button; all other errors get the billing text and a retry.
 */
import { BillingUnavailableError } from "@/entities/billing/errors";
import { billingErrorCode, billingErrorText } from "@/entities/billing/texts";
import { ApiError } from "@/shared/lib/http/ApiError";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { LoadErrorState } from "@/shared/ui/LoadErrorState";

export function SubscriptionLoadError({ error, onRetry }: { error: unknown; onRetry(): void }) {
  const { t } = useI18n();
  // Tested before the status, so this code gets its own message even if it comes with a 404.
  if (billingErrorCode(error) === "PHONE_NOT_VERIFIED") {
    return (
      <LoadErrorState
        title={t("Нужен подтверждённый номер телефона")}
        description={t(
          "Кошелёк и подписка заводятся только на подтверждённый номер. Войдите в Quillo по номеру телефона — подписка будет привязана к нему.",
        )}
      />
    );
  }
  if (error instanceof ApiError && error.status === 404) {
    return (
      <LoadErrorState
        title={t("Подписки пока недоступны")}
        description={t("На этом сервере подписок ещё нет — загляните позже.")}
      />
    );
  }
  const reason = billingErrorText(error);
  // When billing is down, the reason itself is the title and the description stays empty, so it
  // isn't said twice.
  const isDown = error instanceof BillingUnavailableError;
  return (
    <LoadErrorState
      title={isDown ? reason : t("Не удалось загрузить подписку")}
      description={isDown ? undefined : reason}
      onRetry={onRetry}
    />
  );
}
