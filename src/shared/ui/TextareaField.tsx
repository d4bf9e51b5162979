import { type ComponentProps, memo } from "react";
import { mergeClassNames } from "./mergeClassNames";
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
    // biome-ignore lint/a11y/noLabelWithoutControl: the text area is the control.
    <label className={mergeClassNames("flex flex-col gap-1", wrapperClassName)}>
      {label && <span className="font-medium text-ui">{label}</span>}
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
      {error && <span className="text-destructive text-xs">{error}</span>}
    </label>
  );
});
