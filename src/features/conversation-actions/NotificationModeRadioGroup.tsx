import { Check } from "lucide-react";
import type { KeyboardEvent } from "react";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import type { NotificationChoice, NotificationOption } from "./notificationLevels";

interface NotificationModeRadioGroupProps<Choice extends NotificationChoice> {
  options: readonly NotificationOption<Choice>[];
  value: NotificationChoice | null;
  onSelect(value: Choice): void;
  ariaLabel: string;
  disabled?: boolean;
}

const STEPS: Record<string, number> = { ArrowDown: 1, ArrowRight: 1, ArrowUp: -1, ArrowLeft: -1 };

/** The arrows only lead to an option: choosing one asks the service, and may close what the list stands in. */
export function NotificationModeRadioGroup<Choice extends NotificationChoice>({
  options,
  value,
  onSelect,
  ariaLabel,
  disabled = false,
}: NotificationModeRadioGroupProps<Choice>) {
  const chosenIndex = options.findIndex((option) => option.value === value);

  const moveByArrow = (event: KeyboardEvent<HTMLDivElement>) => {
    const step = STEPS[event.key];
    if (!step) return;
    event.preventDefault();
    const buttons = [...event.currentTarget.querySelectorAll("button")];
    const index = buttons.findIndex((button) => button.matches(":focus"));
    buttons.at((index + step) % buttons.length)?.focus();
  };

  return (
    <div role="radiogroup" aria-label={ariaLabel} onKeyDown={moveByArrow} className="flex flex-col gap-0.5">
      {options.map((option, index) => {
        const { label, description, Icon, isQuiet } = option;
        const isChosen = index === chosenIndex;
        return (
          // biome-ignore lint/a11y/useSemanticElements: choosing the chosen one again is an answer too, which an input doesn't report
          <button
            key={option.value}
            type="button"
            role="radio"
            aria-checked={isChosen}
            tabIndex={index === Math.max(chosenIndex, 0) ? 0 : -1}
            disabled={disabled}
            onClick={() => onSelect(option.value)}
            className={mergeClassNames(
              "flex items-center gap-2.5 rounded-lg px-2 py-1.5 text-start outline-none transition-colors duration-hover hover:bg-accent focus-visible:focus-ring disabled:pointer-events-none disabled:opacity-45",
              isChosen && "bg-primary-soft",
            )}
          >
            <Icon aria-hidden className={`size-4 ${isChosen ? "text-primary" : "text-muted-foreground"}`} />
            <span className="min-w-0 flex-1">
              <span
                className={`block font-medium text-sm ${isQuiet && !isChosen ? "text-muted-foreground" : ""}`}
              >
                {label}
              </span>
              <span className="block text-muted-foreground text-xs">{description}</span>
            </span>
            {isChosen && <Check aria-hidden className="size-4 text-primary" />}
          </button>
        );
      })}
    </div>
  );
}
