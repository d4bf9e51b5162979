/*
 * Shows one transfer offer to its giver or its receiver. `OfferCard` draws the other side, the
 * price and the state, and lists what `notesOn` finds worth telling. While the offer is pending,
 * the receiver also gets `Answer`, to accept or decline, and the giver gets `Revocation`. Each of
 * these holds its own mutations and shows their errors next to its buttons; once the state is no
 * longer pending, the card is purely for reading.
 */
import { LoaderCircle } from "lucide-react";
import { type ReactNode, useState } from "react";
import {
  useAcceptTransferOffer,
  useDeclineTransferOffer,
  useRevokeTransferOffer,
} from "@/entities/app-transfers/mutations";
import type { TransferKeep, TransferOffer } from "@/entities/app-transfers/records";
import { readableDomain } from "@/entities/apps/domains";
import { isSubscriptionError } from "@/entities/apps/texts";
import { formatBillingDate } from "@/shared/lib/format/dates";
import { translate } from "@/shared/lib/i18n/translate";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { formatMoney } from "@/shared/lib/money/formatMoney";
import { purchasePath, subscriptionPath } from "@/shared/lib/routes/walletPaths";
import { Avatar } from "@/shared/ui/avatar/Avatar";
import { Button } from "@/shared/ui/Button";
import { DeclineDialog } from "./DeclineDialog";
import { FailureNote } from "./FailureNote";
import { KeepList } from "./KeepList";
import {
  insufficientFundsDetail,
  removedGiverCopyNames,
  type TransferRole,
  transferCounterpartName,
  transferErrorText,
  transferFailureText,
  transferKeepText,
  transferOfferSummary,
  transferPriceText,
  transferStateText,
} from "./texts";

/**
 * `role` is the viewer's side of the offer. It picks the wording, the person shown and the
 * buttons.
 */
interface OfferProps {
  offer: TransferOffer;
  role: TransferRole;
}

/** An offer with all that is to be known of it, and what one can answer. */
export function OfferCard({ offer, role }: OfferProps) {
  const { t } = useI18n();
  const { price, state, expiresAt } = offer;
  // The card shows the opposite side: a giver sees the receiver, and a receiver sees the giver.
  const other = role === "giver" ? offer.receiver : offer.giver;
  const name = transferCounterpartName(offer, role);
  const stateText = transferStateText(state, role);
  const date = formatBillingDate(expiresAt);
  // Decides on the buttons, the colour of the state and whether the expiry date is told. An
  // `expiresAt` of 0 counts as having no date.
  const isPending = state === "PENDING";
  const notes = notesOn(offer, role);
  return (
    <article className="rounded-2xl bg-card shadow-card">
      <div className="flex items-start gap-3.5 p-5">
        <Avatar name={name} src={other.avatarUrl} size="xl" />
        <div className="min-w-0 flex-1">
          <h2 className="wrap-anywhere text-balance font-semibold text-base">
            {transferOfferSummary(offer, role)}
          </h2>
          <p className="mt-1 text-sm">
            {role === "giver" && `${name} · `}
            <b className="font-semibold">{transferPriceText(price)}</b>
            <span className={isPending ? "text-mention" : "text-muted-foreground"}>
              {" · "}
              {isPending && expiresAt > 0
                ? t("{{state}} до {{date}}", { state: stateText, date })
                : stateText}
            </span>
          </p>
        </div>
      </div>
      {notes.length > 0 && (
        <ul className="flex flex-col gap-1 border-t px-5 py-4 text-muted-foreground text-ui">
          {notes.map((note) => (
            <li key={note}>{note}</li>
          ))}
        </ul>
      )}
      {isPending && (role === "receiver" ? <Answer offer={offer} /> : <Revocation offer={offer} />)}
    </article>
  );
}

/**
 * Collects the notes in the order they are shown. Each part is an array that is empty when it
 * doesn't apply, so spreading it adds nothing, and a card without notes leaves out the whole list.
 * The texts also serve as React keys, so they have to differ from one another.
 */
function notesOn(offer: TransferOffer, role: TransferRole): string[] {
  const { state, failureCode, declineReason, unavailableModels, lostDomains, keeps, kind, cards } = offer;
  // Gives one note or none: `["A", "B"]` fills the text with "A, B", while an empty list, null or
  // undefined gives no note.
  const list = (text: string, items?: readonly string[] | null) =>
    items?.length ? [translate(text, { items: items.join(", ") })] : [];
  const isPending = state === "PENDING";
  // Used just while the offer is pending and has a failure code: then it tells why an earlier
  // attempt failed although the offer can still be answered.
  const reason = transferFailureText(failureCode);
  // Cards with an empty name are dropped by `name || []`, so "A", "" and "B" are listed as "A, B".
  // What the giver chose to keep is listed for the giver alone, since the receiver gets it as
  // checkboxes in `Answer`.
  return [
    ...(isPending && failureCode ? [translate("Прошлая попытка не удалась: {{reason}}", { reason })] : []),
    ...(declineReason ? [translate("Причина отказа: {{reason}}", { reason: declineReason })] : []),
    ...list(
      "Вместе с приложениями: {{items}}",
      kind === "INSTALLATIONS" ? cards.flatMap(({ name }) => name || []) : [],
    ),
    ...list("У отдающего не останется: {{items}}", removedGiverCopyNames(offer)),
    ...list("У получателя нет моделей: {{items}}", unavailableModels),
    ...list(
      "Не перейдут домены: {{items}}",
      lostDomains?.map(({ domain }) => readableDomain(domain)),
    ),
    ...(offer.changesCredentials ? [translate("Ключи доступа приложения сменятся")] : []),
    ...(isPending && role === "giver" ? keeps.map((keep) => transferKeepText(keep, role).label) : []),
  ];
}

const Actions = ({ children }: { children: ReactNode }) => (
  <div className="flex flex-wrap items-center justify-end gap-2 border-t px-5 py-3.5 max-sm:*:min-h-touch">
    {children}
  </div>
);

/**
 * Lets the receiver choose what to keep, then accept or decline. Both buttons are disabled while
 * an acceptance is running, so a refusal can't be started in the middle of it.
 */
function Answer({ offer: { id, keeps, price } }: { offer: TransferOffer }) {
  const { t } = useI18n();
  // Starts with everything offered ticked. The initial value is read on mount, and after that the
  // receiver's own choice counts.
  const [kept, setKept] = useState<readonly TransferKeep[]>(keeps);
  const [isDeclining, setDeclining] = useState(false);
  const accept = useAcceptTransferOffer();
  // Closes the dialog on success alone; after a failure it stays open, with the error and the
  // typed reason.
  const decline = useDeclineTransferOffer({ onSuccess: () => setDeclining(false) });
  // The request names what is given up, not what is kept. With `[a, b]` offered and `b` still
  // ticked it sends `[a]`; with all ticked it sends an empty list.
  const droppedKeeps = keeps.filter((keep) => !kept.includes(keep));
  return (
    <>
      {keeps.length > 0 && (
        <div className="flex flex-col gap-3.5 border-t px-5 py-4">
          <p className="font-medium text-muted-foreground text-xs">{t("Что сохранить")}</p>
          <KeepList offered={keeps} kept={kept} reader="receiver" onChange={setKept} />
        </div>
      )}
      {accept.error && (
        <div className="px-5 pb-4">
          <AcceptFailure error={accept.error} />
        </div>
      )}
      <Actions>
        <Button variant="ghost" disabled={accept.isPending} onClick={() => setDeclining(true)}>
          {t("Отклонить")}
        </Button>
        <Button disabled={accept.isPending} onClick={() => accept.mutate({ offerId: id, droppedKeeps })}>
          {accept.isPending && <LoaderCircle aria-hidden className="animate-spin" />}
          {price > 0 ? t("Принять за {{price}}", { price: transferPriceText(price) }) : t("Принять")}
        </Button>
      </Actions>
      <DeclineDialog
        isOpen={isDeclining}
        isPending={decline.isPending}
        error={decline.error}
        onCancel={() => setDeclining(false)}
        onDecline={(reason) => decline.mutate({ offerId: id, reason })}
      />
    </>
  );
}

/**
 * Explains why accepting failed and, where the receiver can do something about it, links to the
 * place for that.
 */
function AcceptFailure({ error }: { error: Error }) {
  const { t } = useI18n();
  // Looked at first, because this error brings the balance and the price, which say more than the
  // general text. The link leads to topping up.
  const funds = insufficientFundsDetail(error);
  if (funds) {
    const balance = formatMoney(funds.balance);
    const text = t("На балансе {{balance}}, нужно {{price}}", {
      balance,
      price: transferPriceText(funds.price),
    });
    return <FailureNote text={text} action={{ label: t("Пополнить"), to: purchasePath() }} />;
  }
  // Other errors get their own text, or the fallback if there is none better. The link to the
  // subscription is added just for subscription errors.
  return (
    <FailureNote
      text={transferErrorText(error, t("Не удалось принять предложение"))}
      action={isSubscriptionError(error) ? { label: t("Подписка"), to: subscriptionPath() } : null}
    />
  );
}

/**
 * Lets the giver take a pending offer back. The button is disabled while the request runs and can
 * be pressed again after a failure, whose text stands above it.
 */
function Revocation({ offer: { id } }: { offer: TransferOffer }) {
  const { t } = useI18n();
  const revoke = useRevokeTransferOffer();
  return (
    <>
      {revoke.error && (
        <div className="px-5 pb-4">
          <FailureNote text={transferErrorText(revoke.error, t("Не удалось отозвать предложение"))} />
        </div>
      )}
      <Actions>
        <Button variant="secondary" disabled={revoke.isPending} onClick={() => revoke.mutate(id)}>
          {revoke.isPending && <LoaderCircle aria-hidden className="animate-spin" />}
          {t("Отозвать")}
        </Button>
      </Actions>
    </>
  );
}
