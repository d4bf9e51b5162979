/*
 * Draws the choice of a currency or, if there are no codes, what stands in its place. Codes are
 * checked first, so loading or an error that comes with them doesn't take the choice away.
 */
import type { useCurrencyChoice } from "@/entities/billing/currency";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { ChoiceSegment } from "@/shared/ui/pickers/ChoiceSegment";
import { Skeleton } from "@/shared/ui/skeleton/Skeleton";

interface CurrencyControlProps {
  choice: ReturnType<typeof useCurrencyChoice>;
  onChange(code: string): void;
  disabled: boolean;
}

export function CurrencyControl({ choice, onChange, disabled }: CurrencyControlProps) {
  const { t } = useI18n();
  const { codes, currency, error, isLoading } = choice;
  if (codes.length > 0) {
    return (
      <ChoiceSegment
        label={t("Валюта")}
        items={codes.map((code) => ({ value: code, label: code }))}
        value={currency ?? ""}
        onChange={onChange}
        disabled={disabled}
      />
    );
  }
  if (isLoading) return <Skeleton className="h-8 w-32 rounded-lg" />;
  // The place of the price says why, and has the way to try again.
  if (error) return "—";
  // Reached with no codes, no loading and no error, which is read as nothing being on sale here.
  return <span className="text-muted-foreground text-ui">{t("Оплата в вашем регионе пока недоступна")}</span>;
}
