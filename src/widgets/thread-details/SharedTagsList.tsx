import { Tag, X } from "lucide-react";
import { useI18n } from "@/shared/lib/i18n/useI18n";

interface SharedTagsListProps {
  tags: readonly string[];
  onRemove?: (tag: string) => void;
}

export function SharedTagsList({ tags, onRemove }: SharedTagsListProps) {
  const { t } = useI18n();
  return (
    <ul className="flex flex-wrap gap-1.5 py-1">
      {tags.map((tag) => (
        <li
          key={tag}
          className="flex h-6 max-w-full items-center gap-1 rounded-full bg-muted px-2 font-medium text-xs max-md:h-touch"
        >
          <Tag aria-hidden className="size-3 shrink-0 text-muted-foreground" />
          <bdi className="truncate">{tag}</bdi>
          {onRemove && (
            <button
              type="button"
              title={t("Снять тег")}
              aria-label={t("Снять тег {{tag}}", { tag })}
              onClick={() => onRemove(tag)}
              className="-mr-1 flex size-5 shrink-0 items-center justify-center rounded-full text-muted-foreground outline-none hover:text-foreground focus-visible:focus-ring max-md:size-touch"
            >
              <X aria-hidden className="size-3" />
            </button>
          )}
        </li>
      ))}
    </ul>
  );
}
