import type { KeyboardEvent } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "../mergeClassNames";

export type ChatPickerTab = "personal" | "group";

interface ChatPickerTabsProps {
  activeTab: ChatPickerTab;
  onTabChange(tab: ChatPickerTab): void;
  personalLabel?: string;
  groupLabel?: string;
  ids: Record<ChatPickerTab, { tab: string; panel: string }>;
}

export function ChatPickerTabs({
  activeTab,
  onTabChange,
  personalLabel,
  groupLabel,
  ids,
}: ChatPickerTabsProps) {
  const { t } = useI18n();
  const tabs = [
    { value: "personal", label: personalLabel || t("Личный") },
    { value: "group", label: groupLabel || t("Группа") },
  ] as const;

  const switchByArrow = (event: KeyboardEvent<HTMLDivElement>) => {
    if (event.key !== "ArrowLeft" && event.key !== "ArrowRight") return;
    event.preventDefault();
    const other = activeTab === "personal" ? "group" : "personal";
    onTabChange(other);
    document.getElementById(ids[other].tab)?.focus();
  };

  return (
    <div
      role="tablist"
      aria-label={t("Тип чата")}
      onKeyDown={switchByArrow}
      className="relative flex rounded-lg bg-muted p-0.5"
    >
      <span
        aria-hidden
        className={mergeClassNames(
          "absolute inset-y-0.5 left-0.5 w-[calc(50%-2px)] rounded-md bg-card shadow-xs transition-transform duration-panel ease-out dark:bg-accent-strong",
          activeTab === "group" && "translate-x-full",
        )}
      />
      {tabs.map(({ value, label }) => (
        <button
          key={value}
          type="button"
          role="tab"
          id={ids[value].tab}
          aria-selected={value === activeTab}
          aria-controls={ids[value].panel}
          tabIndex={value === activeTab ? 0 : -1}
          onClick={() => onTabChange(value)}
          className={mergeClassNames(
            "relative h-7 flex-1 truncate rounded-md px-3 font-medium text-muted-foreground text-ui outline-none transition-colors duration-hover hover:text-foreground focus-visible:focus-ring",
            value === activeTab && "text-foreground",
          )}
        >
          {label}
        </button>
      ))}
    </div>
  );
}
