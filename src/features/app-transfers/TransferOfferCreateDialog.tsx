/*
 * Shows the form with which the viewer offers apps to a member of the active team. The request
 * says what is offered, as cards or installations with their ids; `useItems` finds names and
 * pictures for them, and `useReceivers` lists who can be chosen. Receiver, price and things to
 * keep are held in `OfferForm` until it is submitted. Success shows a toast and closes the dialog,
 * while a failure stays in the form, with a link if an offer exists already.
 */
import { LoaderCircle } from "lucide-react";
import { type FormEvent, useId, useState } from "react";
import { useCreateTransferOffer } from "@/entities/app-transfers/mutations";
import { TRANSFER_KEEPS, type TransferKeep } from "@/entities/app-transfers/records";
import type { TransferRequest } from "@/entities/app-transfers/transferDialogStore";
import { appDisplayName } from "@/entities/apps/addresses";
import { useAppsCatalogQuery, useInstalledAppsQuery } from "@/entities/apps/queries";
import { useTeamOverviewSelect } from "@/entities/team-overview/queries";
import { selectTeamUsers } from "@/entities/team-overview/selectors";
import { useViewerIn } from "@/entities/team-overview/viewerIn";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import type { Choice } from "@/features/choose-people/choices";
import { PersonField } from "@/features/choose-people/PersonField";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useTokenField } from "@/shared/lib/money/useTokenField";
import { marketTransferPath } from "@/shared/lib/routes/paths";
import { appToast } from "@/shared/lib/toast";
import { AppAvatar } from "@/shared/ui/avatar/AppAvatar";
import { Button } from "@/shared/ui/Button";
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogTitle } from "@/shared/ui/Dialog";
import { Input } from "@/shared/ui/Input";
import { FailureNote } from "./FailureNote";
import { KeepList } from "./KeepList";
import { conflictingTransferItemIds, existingTransferOfferId, transferErrorText } from "./texts";

/**
 * A whole number of nine digits is at most 999999999, well within what a JavaScript number holds
 * exactly.
 */
const MAX_PRICE_DIGITS = 9;

interface TransferOfferCreateDialogProps {
  request: TransferRequest;
  isOpen: boolean;
  onClose(): void;
}

/** Offers apps to somebody. They stay with the viewer until he has agreed. */
export default function TransferOfferCreateDialog({
  request,
  isOpen,
  onClose,
}: TransferOfferCreateDialogProps) {
  // `onOpenChange` reports both directions; closing alone is passed on, since opening is up to the
  // parent.
  return (
    <Dialog open={isOpen} onOpenChange={(isOpen) => !isOpen && onClose()}>
      <DialogContent className="gap-0 p-0 sm:max-w-[480px]">
        <OfferForm {...request} onDone={onClose} />
      </DialogContent>
    </Dialog>
  );
}

/**
 * `onDone` ends the dialog after success, on cancelling and when the link to an existing offer is
 * followed.
 */
function OfferForm({ kind, itemIds, onDone }: TransferRequest & { onDone(): void }) {
  const { t } = useI18n();
  const priceId = useId();
  const isInstallations = kind === "INSTALLATIONS";
  const people = useReceivers();
  const items = useItems(kind, itemIds);
  // Null until somebody is chosen; the submit button stays disabled until then.
  const [receiver, setReceiver] = useState<Choice | null>(null);
  // Null is an empty field, which is different from 0 on screen but is sent as 0, a free transfer.
  const [price, setPrice] = useState<number | null>(null);
  const priceField = useTokenField({ value: price, onChange: setPrice, maxDigits: MAX_PRICE_DIGITS });
  // Installations start with everything kept. Cards have no such choice: the list isn't drawn for
  // them, and an empty one is sent.
  const [kept, setKept] = useState<readonly TransferKeep[]>(isInstallations ? TRANSFER_KEEPS : []);
  const { mutate, isPending, error } = useCreateTransferOffer({
    onSuccess() {
      appToast.success(t("Предложение отправлено"));
      onDone();
    },
  });

  // Undefined when none of the ids is found, for example while the lists load; the header then has
  // no picture.
  const [first] = items;
  const names = (list: typeof items) => list.map(({ name }) => `«${name}»`).join(", ");
  // Without `preventDefault` the browser would submit the form itself and reload the page. The
  // check for a receiver repeats the button's condition and lets TypeScript read `receiver.id`.
  const submit = (event: FormEvent) => {
    event.preventDefault();
    // Sends the ids as requested, not the items found for them, so an app whose name isn't known
    // yet is still offered.
    if (receiver) mutate({ receiverId: receiver.id, kind, itemIds, price: price ?? 0, keeps: kept });
  };

  const failure = error && transferErrorText(error, t("Не удалось отправить предложение"));
  // If the error names an existing offer, the note links to it, and following the link closes this
  // dialog.
  const existingId = existingTransferOfferId(error);
  const inTheWay = conflictingTransferItemIds(error);
  // Names the apps that stand in the way. Of A and B with B in conflict, the note begins with «B»
  // and a colon. A single app needs no such prefix, as the title names it already; without
  // conflicts the string is empty and the failure stands alone.
  const culprits = items.length > 1 ? names(items.filter(({ id }) => inTheWay.includes(id))) : "";
  return (
    <form onSubmit={submit}>
      <header className="flex items-center gap-3 px-5 pt-5 pb-4">
        {first && (
          <AppAvatar
            appId={first.id}
            avatarUrl={first.avatarUrl}
            fallbackName={first.name}
            className="size-10 rounded-xl text-sm"
          />
        )}
        <div className="min-w-0">
          <DialogTitle className="wrap-anywhere font-semibold leading-5">
            {t("Передать {{names}}", { names: names(items) })}
          </DialogTitle>
          <DialogDescription className="text-ui">
            {items.length > 1
              ? t("До ответа приложения остаются вашими")
              : t("До ответа приложение остаётся вашим")}
          </DialogDescription>
        </div>
      </header>
      <div className="grid grid-cols-[minmax(0,1fr)_156px] gap-3 px-5 pb-4 max-sm:grid-cols-1">
        <PersonField
          label={t("Кому")}
          placeholder={t("Выберите человека")}
          people={people}
          chosen={receiver}
          onChange={setReceiver}
        />
        <div className="flex flex-col gap-1.5">
          <label htmlFor={priceId} className="text-muted-foreground text-xs">
            {t("Цена, токенов")}
          </label>
          <Input {...priceField} id={priceId} placeholder={t("Бесплатно")} />
        </div>
      </div>
      {isInstallations && (
        <div className="flex flex-col gap-3 border-t px-5 py-4">
          <KeepList offered={TRANSFER_KEEPS} kept={kept} reader="giver" onChange={setKept} />
        </div>
      )}
      {failure && (
        <div className="px-5">
          <FailureNote
            text={culprits ? `${culprits}: ${failure}` : failure}
            action={
              existingId ? { label: t("Открыть"), to: marketTransferPath(existingId), onClick: onDone } : null
            }
          />
        </div>
      )}
      <DialogFooter className="p-5 pt-4">
        <Button variant="ghost" onClick={onDone}>
          {t("Отмена")}
        </Button>
        <Button type="submit" disabled={!receiver || isPending}>
          {isPending && <LoaderCircle aria-hidden className="animate-spin" />}
          {t("Предложить")}
        </Button>
      </DialogFooter>
    </form>
  );
}

/**
 * Lists the members of the active team without the viewer, who can't be the receiver of their own
 * offer. It is empty until the team has loaded, and a missing picture becomes null.
 */
function useReceivers(): Choice[] {
  const teamId = useActiveWorkspaceId();
  const viewerId = useViewerIn(teamId);
  const { data: people = [] } = useTeamOverviewSelect(teamId, selectTeamUsers);
  return people
    .filter(({ id }) => id !== viewerId)
    .map(({ id, name, avatarUrl = null }) => ({ kind: "user", id, name, avatarUrl }));
}

/**
 * Looks the ids up and keeps their order. Ids that aren't found are left out: of `[a, b]` with `b`
 * unknown, just `a` is returned, so the result can be shorter than `itemIds`.
 */
function useItems(kind: TransferRequest["kind"], itemIds: readonly string[]) {
  const { data: installations = [] } = useInstalledAppsQuery();
  const { data: catalog = [] } = useAppsCatalogQuery();
  // Cards are looked up in the market's catalog and anything else among the installed apps. Both
  // queries run whatever the kind, since hooks may not be called conditionally.
  const known = kind === "CARDS" ? catalog : installations;
  return itemIds.flatMap((id) => {
    const app = known.find((app) => app.id === id);
    return app ? [{ id, name: appDisplayName(app), avatarUrl: app.avatarUrl }] : [];
  });
}
