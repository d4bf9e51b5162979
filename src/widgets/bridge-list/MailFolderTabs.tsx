import { type KeyboardEvent, useRef } from "react";
import { useHorizontalWheelScroll } from "@/shared/lib/gestures/horizontalWheelScroll";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Chip } from "@/shared/ui/pickers/Chip";
import { type MailFolderTab, mailFolderLabel } from "./mailFolders";

/** Tabs are selected, not pressed. */
const AS_TAB = { role: "tab", "aria-pressed": undefined };

interface MailFolderTabsProps {
  tabs: readonly MailFolderTab[];
  active: string;
  onSelect(folder: string): void;
}

export function MailFolderTabs({ tabs, active, onSelect }: MailFolderTabsProps) {
  const { t } = useI18n();
  const strip = useRef<HTMLDivElement>(null);
  useHorizontalWheelScroll(strip);
  const step = (event: KeyboardEvent) => {
    const by = { ArrowLeft: -1, ArrowRight: 1 }[event.key];
    const index = tabs.findIndex(({ folder }) => folder === active) + (by ?? 0);
    const next = by && tabs[index];
    if (!next) return;
    event.preventDefault();
    onSelect(next.folder);
    strip.current?.querySelectorAll<HTMLElement>("[role=tab]")[index]?.focus();
  };
  return (
    <div
      ref={strip}
      role="tablist"
      aria-label={t("Папки ящика")}
      onKeyDown={step}
      className="no-scrollbar flex h-9 shrink-0 items-center gap-1.5 overflow-x-auto max-md:h-11 max-md:px-3 md:pb-3"
    >
      {tabs.map(({ folder, count, unread }) => (
        <Chip
          key={folder}
          {...AS_TAB}
          aria-selected={folder === active}
          tabIndex={folder === active ? 0 : -1}
          label={mailFolderLabel(folder)}
          isActive={folder === active}
          count={unread > 0 && folder !== active ? null : count}
          unreadCount={unread}
          onSelect={() => onSelect(folder)}
          className="max-md:h-8 max-md:px-3"
        />
      ))}
    </div>
  );
}
