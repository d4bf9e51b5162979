import { Wallet } from "lucide-react";
import { type FormEvent, useState } from "react";
import { useBalanceSettingsMutation } from "@/entities/apps/mutations";
import type { Installation } from "@/entities/apps/records";
import { appsErrorText, minimumLowBalanceThreshold } from "@/entities/apps/texts";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useTokenField } from "@/shared/lib/money/useTokenField";
import { appToast } from "@/shared/lib/toast";
import { Input } from "@/shared/ui/Input";
import { DetailsSection } from "./DetailsSection";
import { SwitchLine } from "./SwitchLine";

/** When the app stops for lack of money, and whether it starts again by itself. */
export function BalanceSection({ app }: { app: Installation }) {
  const { t } = useI18n();
  const { id: appId, lowBalanceThreshold: stored = null, startsAfterTopUp = false } = app;
  /** Undefined until something is typed. */
  const [draft, setDraft] = useState<number | null>();
  const threshold = useBalanceSettingsMutation();
  const start = useBalanceSettingsMutation({
    onError: (error) => appToast.error(appsErrorText(error, t("Не удалось сохранить настройку"))),
  });
  const field = useTokenField({ value: draft === undefined ? stored : draft, onChange: setDraft });
  const minimum = minimumLowBalanceThreshold(threshold.error);

  function save(event?: FormEvent): void {
    event?.preventDefault();
    if (draft === stored) setDraft(undefined);
    else if (draft !== undefined && !threshold.isPending) {
      threshold.mutate({ appId, lowBalanceThreshold: draft }, { onSuccess: () => setDraft(undefined) });
    }
  }

  return (
    <DetailsSection icon={Wallet} title={t("Баланс")}>
      <form onSubmit={save} className="mb-3 flex flex-wrap items-center gap-x-3">
        {/* biome-ignore lint/a11y/noLabelWithoutControl: the field is the control */}
        <label className="flex flex-1 items-center gap-3 font-medium">
          <span className="flex-1">{t("Остановить, когда на балансе меньше")}</span>
          <Input
            {...field}
            placeholder="0"
            aria-invalid={threshold.isError || undefined}
            disabled={threshold.isPending}
            className="w-28"
            onBlur={() => {
              field.onBlur();
              save();
            }}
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
