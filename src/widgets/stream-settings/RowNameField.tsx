import { useEffect, useRef } from "react";
import { translate } from "@/shared/lib/i18n/translate";
import { createTextValidator } from "@/shared/lib/text/validators";
import { Input } from "@/shared/ui/Input";

interface RowNameFieldProps {
  value: string;
  placeholder: string;
  maxLength: number;
  /** One types over the name of a row that was just added. */
  isAdded: boolean;
  onChange: (name: string) => void;
}

/** A name inside a row: its edge shows under the pointer, in focus, and where the name is none. */
export function RowNameField({ value, placeholder, maxLength, isAdded, onChange }: RowNameFieldProps) {
  const field = useRef<HTMLInputElement>(null);
  useEffect(() => {
    if (!isAdded) return;
    field.current?.focus();
    field.current?.select();
  }, [isAdded]);
  const validate = createTextValidator({
    maxLength,
    requiredMessage: translate("Название не может быть пустым"),
  });
  return (
    <Input
      ref={field}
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
