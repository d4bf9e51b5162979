import { LoaderCircle } from "lucide-react";
import { type FormEvent, useState } from "react";
import { usePurchaseComplaintMutation } from "@/entities/apps/mutations";
import { appsErrorText } from "@/entities/apps/texts";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";
import { TextareaField } from "@/shared/ui/TextareaField";

const MAX_LENGTH = 2000;

/** Whoever has paid for an app may say what is wrong with it. */
export function PurchaseComplaint({ installationId }: { installationId: string }) {
  const { t } = useI18n();
  const { mutate, isPending, isSuccess, error } = usePurchaseComplaintMutation();
  const [text, setText] = useState<string | null>(null);

  function submit(event: FormEvent): void {
    event.preventDefault();
    if (text?.trim() && !isPending) mutate({ appId: installationId, text: text.trim() });
  }

  return (
    <section className="border-t px-5 py-3.5">
      {isSuccess ? (
        <p role="status" className="text-muted-foreground">
          {t("Жалоба отправлена")}
        </p>
      ) : text === null ? (
        <Button
          variant="ghost"
          size="sm"
          className="-ml-2.5 text-muted-foreground max-md:min-h-touch"
          onClick={() => setText("")}
        >
          {t("Пожаловаться на покупку")}
        </Button>
      ) : (
        <form onSubmit={submit} className="flex flex-col items-end gap-2">
          <TextareaField
            autoFocus
            label={t("Что не так с приложением?")}
            wrapperClassName="w-full"
            maxLength={MAX_LENGTH}
            value={text}
            error={error && appsErrorText(error, t("Не удалось отправить жалобу"))}
            disabled={isPending}
            onValueChange={setText}
          />
          <div className="flex gap-2">
            <Button variant="ghost" size="sm" disabled={isPending} onClick={() => setText(null)}>
              {t("Отмена")}
            </Button>
            <Button type="submit" size="sm" disabled={isPending || !text.trim()}>
              {isPending && <LoaderCircle aria-hidden className="animate-spin" />}
              {t("Отправить жалобу")}
            </Button>
          </div>
        </form>
      )}
    </section>
  );
}
