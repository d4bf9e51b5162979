import { ListFilter } from "lucide-react";
import type { ReactNode } from "react";
import { useStreamFilters } from "@/entities/stream-filters/useStreamFilters";
import type { StreamKey } from "@/entities/streams/cache";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";
import { RefreshFailedBanner } from "@/shared/ui/dialogs/RefreshFailedBanner";
import { EmptyState } from "@/shared/ui/EmptyState";
import { LoadErrorState } from "@/shared/ui/LoadErrorState";
import { OfflineNotice } from "@/shared/ui/placeholders/OfflineNotice";
import type { ShownChats } from "./useShownChats";

interface LoadedChatsProps {
  chats: ShownChats;
  /** Without them a board has no columns. */
  needsStatuses?: boolean;
  placeholder: ReactNode;
  children: ReactNode;
}

/** The chats of a stream once they are there, with what is wrong about them; until then, what keeps them away. */
export function LoadedChats({ chats, needsStatuses = false, placeholder, children }: LoadedChatsProps) {
  const { t } = useI18n();
  const { list, hasStatuses, hasFailed, isPaused } = chats;
  const reload = () => void chats.reload();
  if (!list || (needsStatuses && !hasStatuses)) {
    if (hasFailed) {
      return <LoadErrorState className="h-full" title={t("Не удалось загрузить чаты")} onRetry={reload} />;
    }
    return isPaused ? <OfflineNotice className="h-full" /> : placeholder;
  }
  return (
    <div className="flex h-full flex-col">
      {hasFailed && <RefreshFailedBanner onRetry={reload} />}
      {list.partial && !hasFailed && (
        <p className="flex items-center gap-2 px-2 text-muted-foreground text-xs">
          {t("Список может быть неполным — часть серверов не ответила.")}
          <Button variant="ghost" size="sm" onClick={reload}>
            {t("Обновить")}
          </Button>
        </p>
      )}
      <div className="flex min-h-0 flex-1 flex-col">
        {chats.isNothingFound ? <NothingFound {...chats} /> : children}
      </div>
    </div>
  );
}

function NothingFound({ teamId, streamId }: StreamKey) {
  const { t } = useI18n();
  const { reset } = useStreamFilters(teamId, streamId);
  return (
    <EmptyState
      icon={ListFilter}
      title={t("Ничего не найдено")}
      description={t("Ни один чат не подходит под фильтры")}
      action={
        <Button variant="outline" onClick={reset} className="max-md:h-touch">
          {t("Сбросить")}
        </Button>
      }
    />
  );
}
