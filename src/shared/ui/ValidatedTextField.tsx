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
  // An empty field isn't wrong before somebody has been there; a text that it begins with may be.
  const [isJudged, setIsJudged] = useState(value !== "");
  const verdict = validate ? validate(value) : true;
  const ownMessage = isJudged && typeof verdict === "string" ? verdict : null;
  const message = error || ownMessage;

  return (
    <FieldFrame label={label} message={message} className={wrapperClassName}>
      <Input
        {...rest}
        value={value}
        aria-invalid={error || (isJudged && verdict !== true) ? true : undefined}
        className={mergeClassNames("h-9", className)}
        onChange={(event) => {
          const text = event.target.value;
          setIsJudged(true);
          onValueChange?.(text, validate ? validate(text) === true : true);
          onChange?.(event);
        }}
      />
    </FieldFrame>
  );
});
