import { Check, ChevronsUpDown, X } from "lucide-react";
import { memo, useRef, useState } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Badge } from "../Badge";
import { Command, CommandEmpty, CommandInput, CommandItem, CommandList } from "../Command";
import { mergeClassNames } from "../mergeClassNames";
import { Popover, PopoverContent, PopoverTrigger } from "../Popover";
import { beginnersFirst } from "./beginnersFirst";
import { filterByKeywords } from "./filterByKeywords";

interface SelectOption {
  id: string;
  label: string;
}

interface MultiSelectProps {
  label?: string;
  placeholder?: string;
  options: SelectOption[];
  selectedIds: string[];
  multiple?: boolean;
  onChange(ids: string[]): void;
  className?: string;
  disabled?: boolean;
}

export const MultiSelect = memo(function MultiSelect({
  label,
  placeholder,
  options,
  selectedIds,
  multiple = true,
  onChange,
  className,
  disabled = false,
}: MultiSelectProps) {
  const { t } = useI18n();
  const [isOpen, setIsOpen] = useState(false);
  const [search, setSearch] = useState("");
  const field = useRef<HTMLDivElement>(null);
  const chosen = options.filter(({ id }) => selectedIds.includes(id));
  const emptyText = placeholder || t("Не выбрано");
  const valueText = chosen.map((option) => option.label).join(", ") || emptyText;

  const select = (id: string) => {
    const isChosen = selectedIds.includes(id);
    if (multiple) {
      onChange(isChosen ? selectedIds.filter((other) => other !== id) : [...selectedIds, id]);
    } else {
      onChange(isChosen ? [] : [id]);
      if (!isChosen) setIsOpen(false);
    }
  };

  return (
    <div className={mergeClassNames("flex min-w-0 flex-col gap-1.5", className)}>
      {label && <span className="text-muted-foreground text-xs">{label}</span>}
      <Popover
        open={isOpen}
        onOpenChange={(open, { reason, event }) => {
          const isInField = event.target instanceof Node && field.current?.contains(event.target);
          // A cross takes its option away and leaves the list as it is.
          if (reason !== "outside-press" || !isInField) setIsOpen(open && !disabled);
          if (open) setSearch("");
        }}
      >
        <div
          ref={field}
          className={mergeClassNames(
            "relative flex min-h-control w-full items-center gap-2 rounded-lg border border-input bg-card py-0.5 ps-2.5 pe-8 text-base shadow-xs md:text-sm",
            disabled && "opacity-45",
          )}
        >
          {/* Lies under the chips: their cross buttons must not stand inside another button. */}
          <PopoverTrigger
            disabled={disabled}
            aria-disabled={disabled}
            aria-label={label ? `${label}: ${valueText}` : valueText}
            className="absolute -inset-px rounded-lg border border-transparent outline-none focus-visible:focus-field data-popup-open:focus-field"
          />
          <span inert={disabled} className="pointer-events-none relative flex min-w-0 flex-wrap gap-1">
            {multiple && chosen.length > 0 ? (
              chosen.map((option) => (
                <ChosenOption key={option.id} label={option.label} onRemove={() => select(option.id)} />
              ))
            ) : (
              <span className={mergeClassNames("truncate", chosen.length === 0 && "text-faint-foreground")}>
                {valueText}
              </span>
            )}
          </span>
          <ChevronsUpDown
            aria-hidden
            className="pointer-events-none absolute end-2.5 size-4 text-muted-foreground"
          />
        </div>
        <PopoverContent align="start" aria-label={label || emptyText} className="w-(--anchor-width) p-0">
          <Command filter={filterByKeywords}>
            <CommandInput placeholder={t("Поиск...")} onValueChange={setSearch} />
            <CommandList
              aria-multiselectable={multiple}
              // As high as all of them: a list that shrinks while one types would move, where it stands above its field.
              style={{ height: `${options.length * 2 + 0.75}rem` }}
              className="max-h-60 min-h-20"
            >
              <CommandEmpty>{t("Ничего не найдено")}</CommandEmpty>
              {beginnersFirst(options, search, ({ label }) => label).map((option) => (
                <OptionRow
                  key={option.id}
                  option={option}
                  isChosen={selectedIds.includes(option.id)}
                  onSelect={() => select(option.id)}
                />
              ))}
            </CommandList>
          </Command>
        </PopoverContent>
      </Popover>
    </div>
  );
});

function ChosenOption({ label, onRemove }: { label: string; onRemove(): void }) {
  const { t } = useI18n();
  return (
    <Badge variant="secondary" className="max-w-full pe-0.5">
      <span className="truncate">{label}</span>
      <button
        type="button"
        aria-label={t("Убрать {{name}}", { name: label })}
        // The focus stays in the search field of an open list.
        onPointerDown={(event) => event.preventDefault()}
        onClick={onRemove}
        className="pointer-events-auto flex size-4 items-center justify-center rounded-full text-muted-foreground outline-none hover:bg-accent-strong hover:text-foreground focus-visible:focus-ring"
      >
        <X aria-hidden />
      </button>
    </Badge>
  );
}

function OptionRow({
  option,
  isChosen,
  onSelect,
}: {
  option: SelectOption;
  isChosen: boolean;
  onSelect(): void;
}) {
  return (
    <CommandItem
      value={option.id}
      keywords={[option.label]}
      aria-checked={isChosen}
      onSelect={onSelect}
      className={mergeClassNames(isChosen && "bg-primary/8 font-medium data-[selected=true]:bg-primary/14")}
    >
      <span
        className={mergeClassNames(
          "flex size-4 shrink-0 items-center justify-center rounded-xs border border-input bg-card",
          isChosen && "border-transparent bg-primary text-primary-foreground",
        )}
      >
        {isChosen && <Check aria-hidden className="size-3.5 [stroke-width:2.5]" />}
      </span>
      <span className="min-w-0 truncate">{option.label}</span>
    </CommandItem>
  );
}
