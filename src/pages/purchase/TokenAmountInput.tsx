/*
 * An input for a whole number of tokens with optional preset chips under it. The parent owns the
 * value: typing goes through useTokenField and a chip calls onChange directly, so both end up in
 * the same place.
 */
import { useId } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { formatGroupedInteger } from "@/shared/lib/money/formatMoney";
import { useTokenField } from "@/shared/lib/money/useTokenField";
import { InputGroup, InputGroupAddon, InputGroupInput } from "@/shared/ui/InputGroup";
import { Chip } from "@/shared/ui/pickers/Chip";

interface TokenAmountInputProps {
  value: number | null;
  onChange(value: number | null): void;
  /** Amounts that are a click away. */
  presets?: readonly number[];
  disabled: boolean;
}

export function TokenAmountInput({ value, onChange, presets = [], disabled }: TokenAmountInputProps) {
  const { t } = useI18n();
  const id = useId();
  // Zero becomes null, so that a typed 0 and an empty field are the same to the parent: no amount,
  // no order.
  const field = useTokenField({ value, onChange: (typed) => onChange(typed || null) });
  // A chip is lit by comparing its number with the value, so typing 50000 by hand lights the 50
  // 000 one too.
  return (
    <div>
      <label htmlFor={id} className="mb-1 block font-medium text-muted-foreground text-xs">
        {t("Сколько токенов")}
      </label>
      <InputGroup className="max-md:h-touch">
        <InputGroupInput {...field} id={id} enterKeyHint="done" placeholder="0" disabled={disabled} />
        <InputGroupAddon align="inline-end">{t("токенов")}</InputGroupAddon>
      </InputGroup>
      {presets.length > 0 && (
        // biome-ignore lint/a11y/useSemanticElements: a fieldset has a border and a legend of its own
        <div role="group" aria-label={t("Готовые суммы")} className="mt-2 flex flex-wrap gap-1">
          {presets.map((preset) => (
            <Chip
              key={preset}
              label={formatGroupedInteger(preset)}
              isActive={preset === value}
              disabled={disabled}
              onSelect={() => onChange(preset)}
              className="max-md:h-10 max-md:px-3.5"
            />
          ))}
        </div>
      )}
    </div>
  );
}
