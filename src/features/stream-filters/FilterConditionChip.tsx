/*
 * Shows one saved condition as a chip with a button that removes it. The wording comes from
 * describeFilterCondition, which needs the filter options as well as the condition. Conditions
 * that exclude chats get the destructive colours, others the primary ones.
 */
import { X } from "lucide-react";
import type { FilterOptions } from "@/entities/stream-filters/options";
import type { StreamFilterCondition } from "@/entities/stream-filters/records";
import { describeFilterCondition } from "@/entities/stream-filters/texts";
import { ignoreSecondPress } from "@/shared/lib/gestures/ignoreSecondPress";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";

interface FilterConditionChipProps {
  condition: StreamFilterCondition;
  filterOptions: FilterOptions;
  onRemove: () => void;
}

export function FilterConditionChip({ condition, filterOptions, onRemove }: FilterConditionChipProps) {
  const { t } = useI18n();
  // The same two texts serve the visible chip, its title, which still gives the full wording when
  // the chip is cut short, and the label of the remove button.
  const { label, value } = describeFilterCondition(condition, filterOptions);
  return (
    <li
      className={mergeClassNames(
        "inline-flex h-7 max-w-full items-center rounded-full ps-2.5 text-xs max-md:h-9 max-md:ps-3.5 max-md:text-ui",
        condition.exclude ? "bg-destructive-soft text-destructive" : "bg-primary-soft text-foreground",
      )}
    >
      <span title={`${label} ${value}`} className="min-w-0 truncate">
        {label} <span className="font-semibold">{value}</span>
      </span>
      <button
        type="button"
        aria-label={`${t("Убрать условие")}: ${label} ${value}`}
        onClick={(event) => {
          // Runs before the removal: once this chip is gone the next one can move under the
          // pointer, where the second press of a double click would remove it as well.
          ignoreSecondPress(event);
          onRemove();
        }}
        className="flex size-7 shrink-0 items-center justify-center rounded-full opacity-70 outline-none hover:opacity-100 focus-visible:opacity-100 focus-visible:focus-ring-inside max-md:size-9"
      >
        <X aria-hidden className="size-3.5" />
      </button>
    </li>
  );
}
