import { ChevronRight } from "lucide-react";
import type { ReactNode } from "react";
import { Link, useNavigate } from "react-router";
import { useInstalledAppsQuery } from "@/entities/apps/queries";
import { useBillingBalanceQuery } from "@/entities/billing/queries";
import { useSubscriptionContract } from "@/entities/billing/subscription";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useNowMs } from "@/shared/lib/react/useNowMs";
import { subscriptionPath } from "@/shared/lib/routes/walletPaths";
import { Button } from "@/shared/ui/Button";
import { AppSlotsBar } from "./AppSlotsBar";
import { appSlotsText, countRunningOwnedApps } from "./appSlots";
import { termRemainingText } from "./cardTexts";
import { TokenBar } from "./TokenBar";
import { useCanUpgradePlan } from "./useCanUpgradePlan";

interface SubscriptionGlanceProps {
  variant: "compact" | "wide";
}

/** The subscription in short, beside the apps that it lets run. */
export function SubscriptionGlance({ variant }: SubscriptionGlanceProps) {
  const { t } = useI18n();
  const navigate = useNavigate();
  const now = useNowMs();
  const { hasContract, isPaymentPending, state } = useSubscriptionContract();
  const parts = useBillingBalanceQuery().data?.parts;
  const apps = useInstalledAppsQuery().data;
  const canUpgrade = useCanUpgradePlan(hasContract && state?.term != null);
  if (!hasContract || !state) return null;

  const { limits, term } = state;
  const max = limits.maxRunningApps;
  const running = apps && countRunningOwnedApps(apps);
  const slots = term && max > 0 && running !== undefined && (
    <>
      <AppSlotsBar running={running} max={max} />
      {appSlotsText(running, max)}
    </>
  );
  const title = term?.plan.name ?? t("Подписки нет");
  const hint = term
    ? termRemainingText(term, now)
    : isPaymentPending
      ? t("Ждём оплату срока")
      : t(
          "Без подписки приложения не добавляются и не запускаются. В неё входят токены на месяц, запуск приложений и хранилище.",
        );

  if (variant === "compact") {
    return (
      <Link
        to={subscriptionPath()}
        className="flex items-center gap-3 rounded-2xl bg-card px-4 py-3 shadow-card outline-none focus-visible:focus-ring"
      >
        <span className="min-w-0 flex-1">
          <span className="block font-semibold text-sm">{title}</span>
          <span className="block text-balance text-muted-foreground text-xs">{hint}</span>
        </span>
        {slots && (
          <span className="flex flex-col items-end gap-1.5 text-muted-foreground text-xs">{slots}</span>
        )}
        <ChevronRight aria-hidden className="size-4 shrink-0 text-faint-foreground" />
      </Link>
    );
  }

  return (
    <section
      aria-label={t("Подписка")}
      className="flex flex-wrap items-start gap-x-8 gap-y-3 rounded-2xl bg-card px-4 py-3 text-ui shadow-card"
    >
      <div className={term ? undefined : "min-w-0 flex-1 basis-80"}>
        <Caption>{t("Подписка")}</Caption>
        <b className="block font-semibold text-sm">{title}</b>
        <Caption>{hint}</Caption>
      </div>
      {parts && term && term.tokens > 0 && (
        <Gauge title={t("Токены подписки")}>
          <TokenBar left={parts.subscription} total={term.tokens} />
        </Gauge>
      )}
      {slots && <Gauge title={t("Места для приложений")}>{slots}</Gauge>}
      <Button
        variant="outline"
        size="sm"
        className="ml-auto self-center"
        onClick={() => void navigate(subscriptionPath())}
      >
        {buttonLabel()}
      </Button>
    </section>
  );

  function buttonLabel(): string {
    if (term) return canUpgrade ? t("Повысить план") : t("Сменить план");
    return isPaymentPending ? t("Открыть подписку") : t("Оформить подписку");
  }
}

const Caption = ({ children }: { children: ReactNode }) => (
  <p className="text-muted-foreground text-xs">{children}</p>
);

const Gauge = ({ title, children }: { title: string; children: ReactNode }) => (
  <div>
    <Caption>{title}</Caption>
    <div className="mt-1.5 flex flex-col gap-2">{children}</div>
  </div>
);
