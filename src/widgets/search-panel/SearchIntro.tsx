import { Search } from "lucide-react";
import { useRecentSearches } from "@/features/search/recentSearches";
import type { SearchTarget } from "@/features/search/searchPanelStore";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { EmptyState } from "@/shared/ui/EmptyState";
import { RecentSearches } from "./RecentSearches";

/** Before anything is typed. */
export function SearchIntro({
  scope,
  onPick,
}: {
  scope: SearchTarget | null;
  onPick: (query: string) => void;
}) {
  const { t } = useI18n();
  const hasRecent = useRecentSearches().length > 0;
  return (
    <>
      <RecentSearches onPick={onPick} />
      {scope ? (
        <EmptyState
          icon={Search}
          title={t("Поиск в этом чате")}
          description={t("Найдём сообщения «{{title}}»", { title: scope.title })}
        />
      ) : (
        !hasRecent && (
          <EmptyState
            icon={Search}
            title={t("Здесь появятся результаты поиска")}
            description={t("Люди, чаты, команды, сообщения, файлы и приложения")}
          />
        )
      )}
    </>
  );
}
