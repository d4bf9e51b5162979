/*
 * A settings row that shows the low-balance threshold and turns into a small form when clicked.
 * The form keeps its own draft, sends it to the server and, on success, puts the stored value into
 * the billing cache and closes. A threshold of null means that none is set, and saving null is how
 * one is removed. Closing gives the keyboard focus back to the row.
 */
import { useMutation, useQueryClient } from "@tanstack/react-query";
import { LoaderCircle } from "lucide-react";
import { type FormEvent, useId, useRef, useState } from "react";
import { flushSync } from "react-dom";
import { tokenCountText } from "@/entities/billing/amountText";
import { billingCache } from "@/entities/billing/cache";
import { updateLowBalanceThreshold } from "@/entities/users/api";
import { failureText } from "@/shared/lib/http/failureText";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useTokenField } from "@/shared/lib/money/useTokenField";
import { OWN_ERROR_MUTATION } from "@/shared/lib/query/ownErrorMutation";
import { Button } from "@/shared/ui/Button";
import { Input } from "@/shared/ui/Input";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { SettingsRow } from "@/shared/ui/settings/SettingsRow";
import { useSettingsSectionTitle } from "@/shared/ui/settings/settingsShell";

/**
 * The largest number of this length, 999999999999999, is below Number.MAX_SAFE_INTEGER, so what is
 * typed stays exact as a number.
 */
const MAX_DIGITS = 15;

/** In whole tokens; null: none is set. */
interface ThresholdProps {
  threshold: number | null;
}

/** Below how many tokens the service sends a warning. */
export function LowBalanceThresholdRow({ threshold }: ThresholdProps) {
  const { t } = useI18n();
  const [isOpen, setIsOpen] = useState(false);
  const place = useRef<HTMLDivElement>(null);
  const close = () => {
    // The state change must reach the DOM at once: the next line looks for the row's button, which
    // doesn't exist while the form is still shown. With an ordinary update the query would run too
    // early and find a button of the form.
    flushSync(() => setIsOpen(false));
    place.current?.querySelector("button")?.focus();
  };
  return (
    <div ref={place}>
      {isOpen ? (
        <ThresholdForm threshold={threshold} onClose={close} />
      ) : (
        <SettingsRow
          label={t("Предупреждать, когда остаток ниже")}
          value={threshold === null ? t("Не задана") : tokenCountText(threshold)}
          onClick={() => setIsOpen(true)}
        />
      )}
    </div>
  );
}

function ThresholdForm({ threshold, onClose }: ThresholdProps & { onClose(): void }) {
  const { t } = useI18n();
  const id = useId();
  const isInSection = useSettingsSectionTitle() !== null;
  const client = useQueryClient();
  // The prop only seeds the draft. The form is mounted anew at each opening, so a cancelled edit
  // is forgotten and the next one starts from the current threshold.
  const [typed, setTyped] = useState(threshold);
  const {
    error,
    isPending,
    mutate: save,
    reset,
  } = useMutation({
    ...OWN_ERROR_MUTATION,
    mutationFn: updateLowBalanceThreshold,
    // Takes the value that the server returned, not the one typed, and writes it to the cache
    // before the row comes back.
    onSuccess(stored) {
      billingCache.setLowBalanceThreshold(client, stored);
      onClose();
    },
  });
  const field = useTokenField({
    value: typed,
    // An edit also resets the mutation, which takes away the error of the last attempt.
    onChange(next) {
      setTyped(next);
      reset();
    },
    maxDigits: MAX_DIGITS,
  });
  // Saving needs a real change. With a threshold of 500, a draft of 500 keeps the button disabled,
  // while 600 or null enables it; null then has the same effect as the remove button.
  const canSave = !isPending && typed !== threshold;

  const submit = (event: FormEvent) => {
    event.preventDefault();
    // Tested here as well as on the button, so that a submit event by itself can't repeat a
    // request or send an unchanged value.
    if (canSave) save(typed);
  };

  return (
    <form
      onSubmit={submit}
      data-settings-row={t("Предупреждать, когда остаток ниже")}
      className={mergeClassNames("flex flex-col gap-2 py-3 text-sm", isInSection ? "px-1" : "px-4")}
    >
      <label htmlFor={id}>{t("Предупреждать, когда остаток ниже")}</label>
      <Input
        {...field}
        id={id}
        autoFocus
        placeholder="0"
        aria-describedby={`${id}-hint`}
        className="max-w-60 max-md:h-touch"
      />
      <p id={`${id}-hint`} className="text-muted-foreground text-xs">
        {t("Сообщение придёт в чат уведомлений. Пусто — по границам самих приложений.")}
      </p>
      {error && (
        <p role="alert" className="text-destructive text-ui">
          {failureText(error, t("Не удалось сохранить — попробуйте ещё раз"))}
        </p>
      )}
      <div className="flex flex-wrap gap-2 max-md:*:h-touch">
        <Button type="submit" disabled={!canSave} aria-busy={isPending}>
          {isPending && <LoaderCircle aria-hidden className="animate-spin" />}
          {t("Сохранить")}
        </Button>
        <Button variant="outline" onClick={onClose}>
          {t("Отмена")}
        </Button>
        {threshold !== null && (
          <Button variant="ghost" disabled={isPending} onClick={() => save(null)}>
            {t("Убрать")}
          </Button>
        )}
      </div>
    </form>
  );
}
