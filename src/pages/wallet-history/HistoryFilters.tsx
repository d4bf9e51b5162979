/*
 * Draws the filter row of the history: chips for the type of entry and a dropdown for the app.
 * Both are controlled, with the current choice coming in as props and a new one going out through
 * callbacks, so no state is held here. The dropdown works with strings, so a null app becomes an
 * empty string on the way in and null again on the way out.
 */
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Chip } from "@/shared/ui/pickers/Chip";
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from "@/shared/ui/Select";
import type { HistoryType } from "./useHistoryUrlState";

/**
 * The labels are translation keys that go through `t` at render time. The order here is the order
 * of the chips.
 */
const TYPES: readonly { type: HistoryType; label: string }[] = [
  { type: "all", label: "Все" },
  { type: "spend", label: "Расходы" },
  { type: "credit", label: "Начисления" },
  { type: "other", label: "Сгорания и возвраты" },
];

interface HistoryFiltersProps {
  type: HistoryType;
  onTypeChange(type: HistoryType): void;
  /** An installation. */
  app: string | null;
  /**
   * Null stands for all apps.
   */
  onAppChange(app: string | null): void;
  apps: readonly { id: string; name: string }[];
}

/** What kind of entries, and of which app. On phones the row is wider than the screen. */
export function HistoryFilters({ type, onTypeChange, app, onAppChange, apps }: HistoryFiltersProps) {
  const { t } = useI18n();
  // The chosen app can be absent from `apps`, for example when the user moves to a month in which
  // it has no entries.
  const isListed = app === null || apps.some(({ id }) => id === app);
  // An unlisted choice gets an entry with a generic name, so the dropdown still has an item for
  // its value. With no apps and no choice there is one option and the dropdown is hidden; with no
  // apps but a chosen one there are two, so the user can still go back to all apps.
  const options = [
    { value: "", label: t("Все приложения") },
    ...apps.map(({ id, name }) => ({ value: id, label: name })),
    ...(isListed ? [] : [{ value: app, label: t("Выбранное приложение") }]),
  ];
  return (
    <div className="no-scrollbar flex items-center justify-between gap-1 md:flex-wrap max-md:-mx-3 max-md:justify-start max-md:overflow-x-auto max-md:px-3 max-md:py-1">
      {/* biome-ignore lint/a11y/useSemanticElements: a fieldset has a border and a legend of its own */}
      <div role="group" aria-label={t("Тип операции")} className="flex gap-1 md:flex-wrap">
        {TYPES.map(({ type: option, label }) => (
          <Chip
            key={option}
            label={t(label)}
            isActive={option === type}
            onSelect={() => onTypeChange(option)}
            className="h-7 px-3 max-md:h-9 max-md:px-3.5 max-md:text-ui"
          />
        ))}
      </div>
      {options.length > 1 && (
        <Select items={options} value={app ?? ""} onValueChange={(id) => onAppChange(id || null)}>
          <SelectTrigger
            aria-label={t("Приложение")}
            className="w-48 shrink-0 data-placeholder:text-foreground max-md:order-first max-md:h-9 max-md:w-auto max-md:max-w-48 max-md:rounded-full max-md:text-ui"
          >
            <SelectValue />
          </SelectTrigger>
          <SelectContent>
            {options.map(({ value, label }) => (
              <SelectItem key={value} value={value}>
                {label}
              </SelectItem>
            ))}
          </SelectContent>
        </Select>
      )}
    </div>
  );
}
