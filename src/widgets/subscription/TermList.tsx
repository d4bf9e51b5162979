import type { ReactNode } from "react";
import type { SubscriptionState, SubscriptionTerm } from "@/entities/billing/records";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useNowMs } from "@/shared/lib/react/useNowMs";
import { Button } from "@/shared/ui/Button";
import { Facts } from "@/shared/ui/Facts";
import { autorenewStatusText, canDisableAutorenew, waitingTermFacts, waitingTermText } from "./cardTexts";
import type { SubscriptionActions } from "./useSubscriptionActions";

export interface TermListProps {
  state: SubscriptionState;
  /** The one that runs. */
  term: SubscriptionTerm | null;
  hasLimits: boolean;
  fractionScale: number;
  isPaymentPending: boolean;
  actions: SubscriptionActions;
}

/** What comes with the term, and what comes after it. */
export function TermList({
  state,
  term,
  hasLimits,
  fractionScale,
  isPaymentPending,
  actions: { activation, autorenewal },
}: TermListProps) {
  const { t } = useI18n();
  const now = useNowMs();
  const renewal = term && autorenewStatusText(state, term, now);
  const { limits, waiting } = state;
  if (!hasLimits && !renewal && waiting.length === 0 && !isPaymentPending) return null;

  return (
    <ul className="flex flex-col gap-2.5 @max-2xl:border-t @max-2xl:pt-3 text-ui">
      {hasLimits && (
        <Fact>
          {t("До {{apps}} приложений одновременно · {{size}} ГБ хранилища", {
            apps: limits.maxRunningApps,
            size: limits.storageGigabytes,
          })}
        </Fact>
      )}
      {renewal && (
        <Fact
          action={
            canDisableAutorenew(state, term) && (
              <FactButton disabled={autorenewal.isRunning} onClick={autorenewal.ask}>
                {t("Выключить", { context: "autorenew" })}
              </FactButton>
            )
          }
        >
          {renewal}
        </Fact>
      )}
      {waiting.map((next) => (
        <Fact
          key={next.id}
          action={
            next.canBeginNow && (
              <FactButton disabled={activation.runningId !== null} onClick={() => activation.ask(next)}>
                {activation.runningId === next.id ? t("Включаем…") : t("Сделать действующим")}
              </FactButton>
            )
          }
        >
          {waitingTermText(next, state, now)}
          <Facts>{waitingTermFacts(next, fractionScale)}</Facts>
        </Fact>
      ))}
      {isPaymentPending && <Fact>{t("Ждём оплату срока")}</Fact>}
    </ul>
  );
}

/** What can be done about it stands at the end of its line. */
const Fact = ({ children, action }: { children: ReactNode; action?: ReactNode }) => (
  <li className="flex items-baseline justify-between gap-4">
    <span className="min-w-0">{children}</span>
    {action}
  </li>
);

const FactButton = (props: { disabled: boolean; onClick: () => void; children: ReactNode }) => (
  <Button variant="link" {...props} className="h-auto px-0 text-ui max-md:-my-3 max-md:h-touch" />
);
