/*
 * Shows the state of one card payment: a mark with a title and text, the price, the actions that
 * fit and a footnote. It holds no payment state of its own; the parent passes the outcome and
 * flags, and gets each click back through a callback. The final outcomes have one look each, while
 * waiting is split further by what the bank's return said. The heading, the actions and the
 * footnote each read the same props, so a new outcome has to be considered in all three.
 */
import {
  CircleAlert,
  CircleCheck,
  Clock,
  FileText,
  LoaderCircle,
  type LucideIcon,
  RotateCw,
  Undo2,
} from "lucide-react";
import type { BankOutcome } from "@/entities/billing/bankReturn";
import type { PaymentWatchOutcome } from "@/features/bank-payment/paymentOutcome";
import { formatClockTime } from "@/shared/lib/format/dates";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { formatMinorCurrency, formatMoney } from "@/shared/lib/money/formatMoney";
import type { MoneyValue } from "@/shared/lib/money/money";
import { useNowMs } from "@/shared/lib/react/useNowMs";
import { Button } from "@/shared/ui/Button";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { PageCard } from "@/shared/ui/settings/PageCard";

interface PaymentCardProps {
  /**
   * While this is "waiting", isSought and bankOutcome choose the words; with any other outcome
   * they have no effect on the card.
   */
  outcome: PaymentWatchOutcome;
  /** Nothing is known of the payment yet, as where an old address leads to it. */
  isSought: boolean;
  /**
   * A hint from the bank's return and not a result: even "success" shows only that confirmation is
   * awaited.
   */
  bankOutcome: BankOutcome | null;
  /**
   * Without an amount the price line is left out, the same as without a price.
   */
  price: { currency: string; currencyAmount: number | null } | null;
  amount: MoneyValue | null;
  /** Of the link to the bank's page. */
  expiresAt: number | null;
  /**
   * Put into the footnote as the card that paid, once the outcome is "paid".
   */
  payer: string | null;
  /**
   * Has an effect only on a paid payment, where it adds the button for the document.
   */
  hasDocument: boolean;
  isChecking: boolean;
  isOpeningForm: boolean;
  isOpeningDocument: boolean;
  onOpenForm(): void;
  onOpenDocument(): void;
  onCheck(): void;
  onDone(): void;
  onRetry(): void;
}

/**
 * Title and text are kept untranslated here and go through t() when the card renders.
 */
interface State {
  Icon: LucideIcon;
  tone: string;
  title: string;
  text: string;
}

const MUTED = "bg-muted text-muted-foreground";
/**
 * Spread into the states that still wait for something. The spin is part of the tone, which turns
 * whatever svg lies inside the mark.
 */
const AWAITED = { Icon: LoaderCircle, tone: "bg-primary-soft text-primary [&_svg]:animate-spin" };

/**
 * The key type is derived from the outcomes, so adding one to PaymentWatchOutcome fails to compile
 * until it has an entry here. "waiting" is excluded because four entries of its own replace it.
 */
const STATES: Record<
  Exclude<PaymentWatchOutcome, "waiting"> | "refused" | "accepted" | "open" | "sought",
  State
> = {
  paid: {
    Icon: CircleCheck,
    tone: "bg-success-soft text-success",
    title: "Оплата прошла",
    text: "Токены зачислены на кошелёк.",
  },
  expired: {
    Icon: Clock,
    tone: MUTED,
    title: "Срок оплаты истёк",
    text: "Платёж не был оплачен вовремя, деньги не списаны. Можно купить снова.",
  },
  refunded: {
    Icon: Undo2,
    tone: MUTED,
    title: "Платёж возвращён",
    text: "Деньги вернулись на карту, токены списаны с кошелька.",
  },
  missing: {
    Icon: CircleAlert,
    tone: "bg-destructive-soft text-destructive",
    title: "Платёж не найден",
    text: "В истории этого аккаунта такого платежа нет.",
  },
  refused: {
    Icon: CircleAlert,
    tone: "bg-warning-soft text-warning",
    title: "Оплата не прошла",
    text: "Банк не принял платёж или форма закрыта без оплаты. Деньги не списаны — форму можно открыть снова.",
  },
  accepted: {
    ...AWAITED,
    title: "Ждём подтверждение оплаты",
    text: "Банк принял оплату. Как только сервер получит подтверждение, токены зачислятся автоматически.",
  },
  open: {
    ...AWAITED,
    title: "Ждём подтверждение оплаты",
    text: "Оплата проходит на странице банка. Как только банк подтвердит платёж, токены зачислятся автоматически.",
  },
  sought: { ...AWAITED, title: "Ищем…", text: "" },
};

/**
 * The order matters. An outcome of "paid" wins over a bankOutcome of "fail", so a bad return can't
 * hide a payment that went through. While waiting, a payment still being sought comes before the
 * bank's word; then "fail" gives refused, "success" accepted, and null open.
 */
function stateOf({ bankOutcome, isSought, outcome }: PaymentCardProps): State {
  if (outcome !== "waiting") return STATES[outcome];
  if (isSought) return STATES.sought;
  if (bankOutcome === "fail") return STATES.refused;
  return bankOutcome === "success" ? STATES.accepted : STATES.open;
}

/** Keeps its size from one state to the next: only the mark and the words change. */
export function PaymentCard(props: PaymentCardProps) {
  const { t } = useI18n();
  const { amount, price } = props;
  const { Icon, tone, title, text } = stateOf(props);
  // The key on the inner block is the text, so a new state remounts it and the fade from zero
  // opacity plays again. A change of the busy flags leaves the text alone and causes no fade. The
  // region is polite, so a screen reader announces the change without interrupting.
  return (
    <PageCard
      aria-live="polite"
      className="mx-auto flex min-h-102 w-full max-w-105 flex-col items-center px-6 pt-7 text-center max-md:pt-7"
    >
      <div
        key={text}
        className="flex flex-col items-center transition-opacity duration-panel starting:opacity-0"
      >
        <span className={mergeClassNames("flex size-12 items-center justify-center rounded-full", tone)}>
          <Icon aria-hidden className="size-6" />
        </span>
        <h2 className="mt-3.5 font-semibold text-base">{t(title)}</h2>
        <p className="mt-1 min-h-9 text-muted-foreground text-ui">{text && t(text)}</p>
      </div>
      {price && price.currencyAmount !== null && (
        <p className="mt-4 font-semibold text-2xl tracking-tight">
          {formatMinorCurrency(price.currencyAmount, price.currency)}
        </p>
      )}
      {amount && (
        <p className="text-muted-foreground text-ui">
          {t("за {{tokens}} токенов", { tokens: formatMoney(amount) })}
        </p>
      )}
      <div className="mt-auto flex w-full flex-col items-center gap-2 pt-5">
        <Actions {...props} />
      </div>
      <Footnote {...props} />
    </PageCard>
  );
}

function Actions({
  outcome,
  hasDocument,
  isChecking,
  isOpeningDocument,
  isOpeningForm,
  isSought,
  onCheck,
  onDone,
  onOpenDocument,
  onOpenForm,
  onRetry,
}: PaymentCardProps) {
  const { t } = useI18n();
  // A refusal by the bank still counts as waiting, so the form can be opened again from here.
  // While the payment is only sought there is no button for the form, and checking takes the main
  // place. Leaving is possible in both cases.
  if (outcome === "waiting") {
    return (
      <>
        <div className="flex w-full gap-2 max-[26rem]:flex-col">
          {!isSought && (
            <Button
              size="lg"
              className="px-3 min-[26rem]:flex-1"
              disabled={isOpeningForm}
              onClick={onOpenForm}
            >
              {isOpeningForm && <LoaderCircle aria-hidden className="animate-spin" />}
              {t("Открыть форму оплаты")}
            </Button>
          )}
          <Button
            size="lg"
            variant="outline"
            className={isSought ? "min-[26rem]:flex-1" : "px-3.5"}
            disabled={isChecking}
            onClick={onCheck}
          >
            <RotateCw aria-hidden className={isChecking ? "animate-spin" : undefined} />
            {t("Проверить")}
          </Button>
        </div>
        <Button
          variant="link"
          className="font-normal text-muted-foreground text-ui max-md:h-touch"
          onClick={onDone}
        >
          {isSought ? t("В кошелёк") : t("Вернуться в кошелёк — ожидание останется")}
        </Button>
      </>
    );
  }
  // Only an expired payment offers to buy again; the main button then retries, and the way to the
  // wallet moves to a second one. Paid, refunded and missing payments have the wallet as their
  // main button.
  const isExpired = outcome === "expired";
  return (
    <>
      <Button size="lg" className="w-full" onClick={isExpired ? onRetry : onDone}>
        {isExpired ? t("Купить снова") : t("В кошелёк")}
      </Button>
      {isExpired && (
        <Button variant="ghost" className="text-muted-foreground max-md:h-touch" onClick={onDone}>
          {t("В кошелёк")}
        </Button>
      )}
      {outcome === "paid" && hasDocument && (
        <Button
          variant="ghost"
          className="text-muted-foreground max-md:h-touch"
          disabled={isOpeningDocument}
          onClick={onOpenDocument}
        >
          {isOpeningDocument ? (
            <LoaderCircle aria-hidden className="animate-spin" />
          ) : (
            <FileText aria-hidden />
          )}
          {t("Документ об оплате")}
        </Button>
      )}
    </>
  );
}

function Footnote({ expiresAt, outcome, payer }: PaymentCardProps) {
  const { t } = useI18n();
  const now = useNowMs();
  // The moment of expiry itself counts as late: with both at 5000 the link has expired, at 4999 it
  // hasn't yet. Without a time it is never late.
  const isLate = expiresAt !== null && expiresAt <= now;
  const text =
    outcome === "paid" && payer
      ? t("Оплачено картой {{card}}", { card: payer })
      : outcome === "waiting" && expiresAt !== null
        ? isLate
          ? t("Срок ссылки истёк — откройте форму, чтобы получить новую.")
          : t("Ссылка на оплату действует до {{time}}", { time: formatClockTime(expiresAt) })
        : null;
  // There is no footnote for a paid payment without a payer, for waiting without a time of expiry,
  // or for the other outcomes. The colour checks the outcome again because isLate can also be true
  // once the payment is paid.
  return (
    text && (
      <p
        className={mergeClassNames(
          "mt-3 text-muted-foreground text-xs",
          outcome === "waiting" && isLate && "text-warning",
        )}
      >
        {text}
      </p>
    )
  );
}
