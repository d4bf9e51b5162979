import { type ComponentProps, memo } from "react";
import { FieldFrame, type TextFieldProps } from "./FieldFrame";
import { Textarea } from "./Textarea";

type TextareaFieldProps = TextFieldProps & Omit<ComponentProps<typeof Textarea>, "value">;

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
