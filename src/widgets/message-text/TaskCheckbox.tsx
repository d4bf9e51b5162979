import { Check } from "lucide-react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";

interface TaskCheckboxProps {
  isChecked: boolean;
  index: number;
  /** Without it the box can only be read. */
  onToggle: ((index: number) => void) | undefined;
}

export function TaskCheckbox({ isChecked, index, onToggle }: TaskCheckboxProps) {
  const { t } = useI18n();
  return (
    // biome-ignore lint/a11y/useSemanticElements: the state lies in the text, not in a field
    <button
      type="button"
      role="checkbox"
      disabled={!onToggle}
      aria-checked={isChecked}
      aria-label={isChecked ? t("Снять отметку") : t("Отметить выполненным")}
      className={mergeClassNames(
        "absolute start-0 top-1 flex size-4 items-center justify-center rounded-xs border outline-none transition duration-hover",
        "after:absolute after:-inset-x-2 after:-inset-y-[5px] focus-visible:focus-ring disabled:pointer-events-none disabled:opacity-60 pointer-coarse:after:-inset-x-5",
        isChecked ? "border-transparent bg-primary text-primary-foreground" : "border-input bg-card",
      )}
      onClick={(event) => {
        event.stopPropagation();
        onToggle?.(index);
      }}
      onDoubleClick={(event) => event.stopPropagation()}
    >
      {isChecked && <Check aria-hidden className="size-3.5 [stroke-width:2.5]" />}
    </button>
  );
}
