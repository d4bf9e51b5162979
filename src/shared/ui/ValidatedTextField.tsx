import { type ComponentProps, memo, useState } from "react";
import { FieldFrame } from "./FieldFrame";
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
    <FieldFrame label={label} message={message} className={wrapperClassName}>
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
    </FieldFrame>
  );
});
