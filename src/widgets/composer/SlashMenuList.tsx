import { ChevronRight, FileText, GitBranch, type LucideIcon, Users } from "lucide-react";
import type { SlashItem, SuggestionsState } from "@/features/text-input/composerText";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { SuggestionList, SuggestionsLoading, SuggestionsNote } from "./SuggestionList";
import { SuggestionTile } from "./SuggestionTile";

interface SlashMenuListProps {
  listId: string;
  items: SlashItem[];
  activeIndex: number;
  /** Of the category that was chosen. */
  title?: string;
  state: Exclude<SuggestionsState, "error">;
  maxVisibleRows: number;
  onHighlight: (index: number) => void;
  onSelect: (item: SlashItem, index: number) => void;
}

export function SlashMenuList({ items, title, state, ...list }: SlashMenuListProps) {
  const { t } = useI18n();
  const heading = title && (
    <p className="px-3 pt-2 font-semibold text-2xs text-muted-foreground uppercase tracking-[0.04em]">
      {title}
    </p>
  );
  if (state === "loading") {
    return (
      <>
        {heading}
        <SuggestionsLoading label={t("Загружаем документы…")} boneClassName="rounded-md" />
      </>
    );
  }
  if (items.length === 0) {
    return <SuggestionsNote text={title ? t("Документы не найдены") : t("Команд не найдено")} />;
  }
  return (
    <>
      {heading}
      <SuggestionList
        {...list}
        label="Slash menu"
        items={items}
        keyOf={({ kind, id }) => `${kind}:${id}`}
        rowHeight={40}
      >
        {(item) => (
          <>
            <SuggestionTile
              icon={iconOf(item)}
              className={
                item.kind === "category" && item.id !== "documents"
                  ? "bg-muted text-muted-foreground"
                  : undefined
              }
            />
            <span className="min-w-0 flex-1 truncate">{item.label}</span>
            {item.kind === "category" && (
              <ChevronRight aria-hidden className="size-4 text-faint-foreground rtl:rotate-180" />
            )}
          </>
        )}
      </SuggestionList>
    </>
  );
}

function iconOf({ kind, id }: SlashItem): LucideIcon {
  if (kind === "document" || id === "documents") return FileText;
  return kind === "contact" || id === "contacts" ? Users : GitBranch;
}
