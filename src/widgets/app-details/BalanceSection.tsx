import { Wallet } from "lucide-react";
import { type FormEvent, useState } from "react";
import { useBalanceSettingsMutation } from "@/entities/apps/mutations";
import type { Installation } from "@/entities/apps/records";
import { appsErrorText, minimumLowBalanceThreshold } from "@/entities/apps/texts";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { appToast } from "@/shared/lib/toast";
import { Input } from "@/shared/ui/Input";
import { DetailsSection } from "./DetailsSection";
import { SwitchLine } from "./SwitchLine";

/** When the app stops for lack of money, and whether it starts again by itself. */
export function BalanceSection({ app }: { app: Installation }) {
  const { t } = useI18n();
  const { id: appId, lowBalanceThreshold = null, startsAfterTopUp = false } = app;
  const stored = lowBalanceThreshold === null ? "" : String(lowBalanceThreshold);
  const [draft, setDraft] = useState<string | null>(null);
  const threshold = useBalanceSettingsMutation();
  const start = useBalanceSettingsMutation({
    onError: (error) => appToast.error(appsErrorText(error, t("Не удалось сохранить настройку"))),
  });
  const text = draft ?? stored;
  const isWrong = text !== "" && !/^\d{1,12}$/.test(text);
  const minimum = minimumLowBalanceThreshold(threshold.error);

  function save(event?: FormEvent): void {
    event?.preventDefault();
    if (draft === stored) setDraft(null);
    else if (draft !== null && !isWrong && !threshold.isPending) {
      const lowBalanceThreshold = draft === "" ? null : Number(draft);
      threshold.mutate({ appId, lowBalanceThreshold }, { onSuccess: () => setDraft(null) });
    }
  }

  return (
    <DetailsSection icon={Wallet} title={t("Баланс")}>
      <form onSubmit={save} className="mb-3 flex flex-wrap items-center gap-x-3">
        {/* biome-ignore lint/a11y/noLabelWithoutControl: the field is the control */}
        <label className="flex flex-1 items-center gap-3 font-medium">
          <span className="flex-1">{t("Остановить, когда на балансе меньше")}</span>
          <Input
            inputMode="numeric"
            value={text}
            placeholder="0"
            aria-invalid={isWrong || threshold.isError || undefined}
            disabled={threshold.isPending}
            className="w-28"
            onChange={({ target }) => setDraft(target.value.trim())}
            onBlur={() => save()}
          />
        </label>
        <span className="text-muted-foreground text-ui">{t("токенов")}</span>
        {threshold.error && (
          <p role="alert" className="w-full text-destructive text-xs">
            {minimum === null
              ? appsErrorText(threshold.error, t("Не удалось сохранить настройку"))
              : t("Для этого приложения — не меньше {{minimum}}", { minimum })}
          </p>
        )}
      </form>
      <SwitchLine
        label={t("Запускать снова после пополнения")}
        checked={start.isPending ? (start.variables.startsAfterTopUp ?? false) : startsAfterTopUp}
        disabled={start.isPending}
        onCheckedChange={(startsAfterTopUp) => start.mutate({ appId, startsAfterTopUp })}
      />
    </DetailsSection>
  );
}
