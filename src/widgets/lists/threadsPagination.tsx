import { useEffect, useEffectEvent } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";

const ROWS_LEFT_TO_LOAD_MORE = 20;

export interface ThreadsPagination {
  /** Also before the first page is there. */
  hasMore: boolean;
  isLoading: boolean;
  hasFailed: boolean;
  onLoadMore(): void;
}

/** Asks for the next page while few rows are left below those on screen. After a failure only the user asks again. */
export function useLoadMoreNearEnd(
  rowsLeft: number,
  { hasMore, isLoading, hasFailed, onLoadMore }: ThreadsPagination,
): void {
  const isDue = rowsLeft <= ROWS_LEFT_TO_LOAD_MORE && hasMore && !isLoading && !hasFailed;
  const loadMore = useEffectEvent(onLoadMore);
  useEffect(() => {
    if (isDue) loadMore();
  }, [isDue]);
}

export function LoadMoreFailure({ onRetry }: { onRetry(): void }) {
  const { t } = useI18n();
  return (
    <p role="alert" className="flex items-center justify-center gap-2 py-2 text-muted-foreground text-xs">
      {t("Не удалось загрузить ещё")}
      <Button variant="ghost" size="sm" onClick={onRetry}>
        {t("Повторить")}
      </Button>
    </p>
  );
}
