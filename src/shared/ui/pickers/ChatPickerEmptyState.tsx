import { SearchX, UsersRound } from "lucide-react";
import { useI18n } from "@/shared/lib/i18n/useI18n";

interface ChatPickerEmptyStateProps {
  query: string;
  variant?: "personal" | "group";
}

export function ChatPickerEmptyState({ query, variant = "personal" }: ChatPickerEmptyStateProps) {
  const { t } = useI18n();
  const Icon = query ? SearchX : UsersRound;
  const emptyTitle = variant === "personal" ? t("Нет доступных собеседников") : t("Пока никого нет");
  return (
    <div className="flex flex-col items-center justify-center px-4 py-10 text-center">
      <span className="mb-3 flex size-12 items-center justify-center rounded-full bg-accent text-muted-foreground">
        <Icon aria-hidden className="size-5" />
      </span>
      <p className="font-medium text-sm">{query ? t("Ничего не нашлось") : emptyTitle}</p>
      <p className="mt-1 max-w-72 text-muted-foreground text-xs">
        {query
          ? t("Проверьте раскладку или попробуйте короткий запрос")
          : t("Когда появятся коллеги и агенты — они окажутся здесь")}
      </p>
    </div>
  );
}
