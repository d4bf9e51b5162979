import { translate } from "@/shared/lib/i18n/translate";
import { createTextValidator } from "@/shared/lib/text/validators";
import { Input } from "@/shared/ui/Input";
import { writeOver } from "./writeOver";

interface RowNameFieldProps {
  value: string;
  placeholder: string;
  maxLength: number;
  isAdded: boolean;
  onChange: (name: string) => void;
}

/** A name inside a row: its edge shows under the pointer, in focus, and where the name is none. */
export function RowNameField({ value, placeholder, maxLength, isAdded, onChange }: RowNameFieldProps) {
  const validate = createTextValidator({
    maxLength,
    requiredMessage: translate("Название не может быть пустым"),
  });
  return (
    <Input
      ref={isAdded ? writeOver : undefined}
      value={value}
      placeholder={placeholder}
      aria-label={placeholder}
      maxLength={maxLength}
      aria-invalid={validate(value) !== true || undefined}
      onChange={({ target }) => onChange(target.value)}
      className="min-w-0 flex-1 bg-transparent font-medium shadow-none not-aria-invalid:not-focus:not-hover:border-transparent focus:bg-card aria-invalid:text-destructive"
    />
  );
}
