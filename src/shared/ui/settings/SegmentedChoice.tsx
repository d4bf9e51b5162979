import { useId } from "react";
import { mergeClassNames } from "../mergeClassNames";

interface SegmentedChoiceProps<Value extends string> {
  label: string;
  /** `lang`: the language that the text of the option is in. */
  options: readonly { value: Value; text: string; lang?: string }[];
  value: Value | null;
  onChange: (value: Value) => void;
  /** Takes no other choice now, but keeps the focus. */
  disabled?: boolean;
}

/** A few short options side by side, one of which holds. */
export function SegmentedChoice<Value extends string>({
  label,
  options,
  value,
  onChange,
  disabled = false,
}: SegmentedChoiceProps<Value>) {
  const name = useId();
  return (
    <div role="radiogroup" aria-label={label} className="flex rounded-lg bg-muted p-0.5 max-md:w-full">
      {options.map((option) => (
        <label
          key={option.value}
          lang={option.lang}
          className={mergeClassNames(
            "relative flex h-7 flex-1 cursor-pointer items-center justify-center whitespace-nowrap rounded-md px-3 font-medium text-muted-foreground text-ui transition-colors duration-hover max-md:h-10",
            "hover:text-foreground has-checked:bg-card has-focus-visible:focus-ring has-checked:text-foreground has-checked:shadow-xs dark:has-checked:bg-accent-strong",
          )}
        >
          <input
            type="radio"
            name={name}
            checked={option.value === value}
            aria-disabled={disabled || undefined}
            onChange={() => !disabled && onChange(option.value)}
            className="sr-only"
          />
          {option.text}
        </label>
      ))}
    </div>
  );
}
