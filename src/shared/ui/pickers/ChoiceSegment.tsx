import type { KeyboardEvent } from "react";
import { mergeClassNames } from "../mergeClassNames";

const STEPS: Record<string, number> = { ArrowRight: 1, ArrowDown: 1, ArrowLeft: -1, ArrowUp: -1 };

interface ChoiceSegmentProps<Value extends string | number> {
  label: string;
  items: { value: Value; label: string }[];
  value: Value;
  onChange(value: NoInfer<Value>): void;
  disabled?: boolean;
}

/** One value out of a few. */
export function ChoiceSegment<Value extends string | number>({
  label,
  items,
  value,
  onChange,
  disabled = false,
}: ChoiceSegmentProps<Value>) {
  const chosenIndex = items.findIndex((item) => item.value === value);

  const chooseByArrow = (event: KeyboardEvent<HTMLDivElement>) => {
    const step = STEPS[event.key];
    if (!step) return;
    event.preventDefault();
    const index = (Math.max(chosenIndex, 0) + step + items.length) % items.length;
    const next = items[index];
    if (!next) return;
    onChange(next.value);
    event.currentTarget.querySelectorAll("button")[index]?.focus();
  };

  return (
    <div
      role="radiogroup"
      aria-label={label}
      onKeyDown={chooseByArrow}
      className="inline-flex w-fit rounded-lg bg-muted p-0.5"
    >
      {items.map((item, index) => (
        // biome-ignore lint/a11y/useSemanticElements: choosing the chosen value again is an answer too, which an input doesn't report
        <button
          key={item.value}
          type="button"
          role="radio"
          aria-checked={index === chosenIndex}
          tabIndex={index === Math.max(chosenIndex, 0) ? 0 : -1}
          disabled={disabled}
          onClick={() => onChange(item.value)}
          className={mergeClassNames(
            "h-7 whitespace-nowrap rounded-md px-3 max-md:h-10 max-md:px-4 font-medium text-muted-foreground text-ui tabular-nums outline-none transition-colors duration-hover hover:text-foreground focus-visible:focus-ring disabled:pointer-events-none disabled:opacity-45",
            index === chosenIndex && "bg-card text-foreground shadow-xs dark:bg-accent-strong",
          )}
        >
          {item.label}
        </button>
      ))}
    </div>
  );
}
