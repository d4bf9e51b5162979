import { type ComponentProps, memo, useState } from "react";
import { Input } from "./Input";
import { mergeClassNames } from "./mergeClassNames";

interface ValidatedTextFieldProps extends Omit<ComponentProps<"input">, "value" | "defaultValue"> {
  label?: string;
  /** From outside, like a refusal of the server. Stands in place of the validator's message. */
  error?: string | null;
  /** True, or the text to show. */
  validate?: (text: string) => string | boolean;
  onValueChange?: (text: string, isValid: boolean) => void;
  value?: string;
  wrapperClassName?: string;
}

export const ValidatedTextField = memo(function ValidatedTextField({
  label,
  error,
  validate,
  onValueChange,
  value = "",
  onChange,
  className,
  wrapperClassName,
  ...rest
}: ValidatedTextFieldProps) {
  const [isEdited, setIsEdited] = useState(false);
  const verdict = validate ? validate(value) : true;
  const ownMessage = isEdited && typeof verdict === "string" ? verdict : null;
  const message = error || ownMessage;

  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the input is the control.
    <label className={mergeClassNames("flex flex-col gap-1", wrapperClassName)}>
      {label && <span className="font-medium text-ui">{label}</span>}
      <Input
        {...rest}
        value={value}
        aria-invalid={error || (isEdited && verdict !== true) ? true : undefined}
        className={mergeClassNames("h-9", className)}
        onChange={(event) => {
          const text = event.target.value;
          setIsEdited(true);
          onValueChange?.(text, validate ? validate(text) === true : true);
          onChange?.(event);
        }}
      />
      {message && <span className="text-destructive text-xs">{message}</span>}
    </label>
  );
});
