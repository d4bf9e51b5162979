import { type ComponentProps, memo } from "react";
import { FieldFrame } from "./FieldFrame";
import { Textarea } from "./Textarea";

interface TextareaFieldProps extends ComponentProps<"textarea"> {
  label?: string;
  error?: string | null;
  /** The text to show when the value is wrong, or whether it is right. */
  validate?: (text: string) => string | boolean;
  onValueChange?: (text: string, isValid: boolean) => void;
  value?: string;
  wrapperClassName?: string;
}

export const TextareaField = memo(function TextareaField({
  label,
  error,
  validate,
  onValueChange,
  value = "",
  onChange,
  rows = 2,
  style,
  className,
  wrapperClassName,
  ...rest
}: TextareaFieldProps) {
  return (
    <FieldFrame label={label} message={error} className={wrapperClassName}>
      <Textarea
        {...rest}
        value={value}
        rows={rows}
        // The box grows with its text, and such a box ignores `rows`.
        style={{ minHeight: `max(4rem, calc(${rows}lh + 0.875rem))`, ...style }}
        aria-invalid={error ? true : undefined}
        className={className}
        onChange={(event) => {
          const text = event.target.value;
          onValueChange?.(text, validate ? validate(text) === true : true);
          onChange?.(event);
        }}
      />
    </FieldFrame>
  );
});
