import { useEffect, useEffectEvent, useRef } from "react";
import { digitsOf } from "@/shared/lib/text/plainDigits";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";

interface OtpInputProps {
  length: number;
  value: string;
  onChange: (digits: string) => void;
  /** Once for each full code. */
  onComplete: (code: string) => void;
  disabled: boolean;
  invalid: boolean;
  ariaLabel: string;
  describedBy?: string;
}

/** One real field, so that pasting, screen readers and the phone's own code suggestions work; the cells only show it. */
export function OtpInput({
  length,
  value,
  onChange,
  onComplete,
  disabled,
  invalid,
  ariaLabel,
  describedBy,
}: OtpInputProps) {
  const field = useRef<HTMLInputElement>(null);
  // Also after a wrong code: a field that was disabled has lost the keyboard.
  useEffect(() => {
    if (!disabled) field.current?.focus();
  }, [disabled]);

  const reported = useRef("");
  const complete = useEffectEvent(onComplete);
  useEffect(() => {
    if (value.length < length) {
      reported.current = "";
    } else if (value !== reported.current) {
      reported.current = value;
      complete(value);
    }
  }, [value, length]);

  const activeCell = disabled || value.length === length ? -1 : value.length;

  return (
    <div className={mergeClassNames("relative", disabled && "opacity-45")}>
      <input
        ref={field}
        type="text"
        inputMode="numeric"
        autoComplete="one-time-code"
        aria-label={ariaLabel}
        aria-invalid={invalid || undefined}
        aria-describedby={describedBy}
        disabled={disabled}
        value={value}
        className="absolute inset-0 z-sticky size-full cursor-text text-base opacity-0"
        onChange={(event) => onChange(digitsOf(event.target.value).slice(0, length))}
      />
      <div aria-hidden dir="ltr" className="flex gap-2">
        {Array.from({ length }, (_, index) => (
          <span
            // biome-ignore lint/suspicious/noArrayIndexKey: a cell is its place
            key={index}
            className={mergeClassNames(
              "flex h-14 min-w-0 flex-1 items-center justify-center rounded-xl border border-input bg-card font-medium text-2xl tabular-nums shadow-xs",
              index === activeCell && "focus-field",
              invalid && "border-destructive",
            )}
          >
            {value[index]}
            {index === activeCell && <span className="h-6 w-[1.5px] animate-pulse bg-primary" />}
          </span>
        ))}
      </div>
    </div>
  );
}
