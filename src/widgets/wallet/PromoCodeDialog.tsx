/*
 * A dialog in which the viewer enters a promo code and gets tokens or subscription time for it.
 * The parent owns whether it is open; the form inside owns the text and the error. A submit sends
 * the trimmed code: success closes the dialog and shows the reward in a toast, while a refusal
 * leaves it open with the reason under the field.
 */
import { LoaderCircle } from "lucide-react";
import { type FormEvent, useId, useState } from "react";
import { activatePromoCode } from "@/entities/billing/api";
import { billingCache } from "@/entities/billing/cache";
import { useWalletMutation } from "@/entities/billing/queries";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { appToast } from "@/shared/lib/toast";
import { Button } from "@/shared/ui/Button";
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from "@/shared/ui/Dialog";
import { Input } from "@/shared/ui/Input";
import { promoCodeErrorText, promoRewardText } from "./promoCode";

export function PromoCodeDialog({ isOpen, onClose }: { isOpen: boolean; onClose(): void }) {
  // Only a request to close is passed on. Opening is up to the parent, through isOpen.
  return (
    <Dialog open={isOpen} onOpenChange={(open) => !open && onClose()}>
      <DialogContent className="p-5">
        <PromoCodeForm onClose={onClose} />
      </DialogContent>
    </Dialog>
  );
}

/** A part of its own, so that what was typed goes with the dialog. */
function PromoCodeForm({ onClose }: { onClose(): void }) {
  const { t } = useI18n();
  const errorId = useId();
  const [text, setText] = useState("");
  const [error, setError] = useState<string | null>(null);
  // Spaces around a pasted code are dropped, so " ABC " is sent as "ABC". A field with nothing but
  // spaces counts as empty and keeps the submit button disabled.
  const code = text.trim();
  // A code can change the tokens as well as the subscription, so the refetch handed over is the
  // one for the wallet. The async form of the mutation lets submit await the reward and catch the
  // refusal.
  const { isPending, mutateAsync: activate } = useWalletMutation(
    activatePromoCode,
    billingCache.refetchWallet,
  );

  const submit = async (event: FormEvent) => {
    event.preventDefault();
    if (!code || isPending) return;
    // Clears the last refusal, so that it isn't shown while the new attempt runs.
    setError(null);
    try {
      const reward = await activate(code);
      onClose();
      appToast.success(promoRewardText(reward));
    } catch (refusal) {
      // The typed text is left as it is, so a mistyped code can be corrected instead of entered
      // again.
      setError(promoCodeErrorText(refusal));
    }
  };

  return (
    <form onSubmit={submit} className="flex flex-col gap-4">
      <DialogHeader>
        <DialogTitle className="font-semibold">{t("Промокод")}</DialogTitle>
        <DialogDescription className="text-ui">
          {t("По коду придут бонусные токены или срок подписки.")}
        </DialogDescription>
      </DialogHeader>
      <div>
        <Input
          autoFocus
          autoComplete="off"
          spellCheck={false}
          aria-label={t("Код")}
          aria-invalid={error !== null || undefined}
          aria-describedby={error === null ? undefined : errorId}
          placeholder={t("Код")}
          value={text}
          onChange={({ target }) => {
            setText(target.value);
            // The error belongs to the code that was sent, so the first edit takes it away,
            // together with the field's invalid mark.
            setError(null);
          }}
          className="max-md:h-touch"
        />
        {error !== null && (
          <p id={errorId} role="alert" className="mt-1.5 text-destructive text-ui">
            {error}
          </p>
        )}
      </div>
      <DialogFooter>
        <Button variant="outline" onClick={onClose}>
          {t("Отмена")}
        </Button>
        <Button type="submit" disabled={!code || isPending} aria-busy={isPending}>
          {isPending && <LoaderCircle aria-hidden className="animate-spin" />}
          {t("Применить")}
        </Button>
      </DialogFooter>
    </form>
  );
}
