import { type ComponentProps, memo, useState } from "react";
import { FieldFrame, type TextFieldProps } from "./FieldFrame";
import { Input } from "./Input";
import { mergeClassNames } from "./mergeClassNames";

type ValidatedTextFieldProps = TextFieldProps & Omit<ComponentProps<"input">, "value" | "defaultValue">;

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
