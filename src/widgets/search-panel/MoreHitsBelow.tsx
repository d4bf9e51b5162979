import { useI18n } from "@/shared/lib/i18n/useI18n";
import { RefreshFailedBanner } from "@/shared/ui/dialogs/RefreshFailedBanner";
import { SearchMoreSentinel } from "./SearchMoreSentinel";
import type { useMoreHits } from "./useMoreHits";

/** Ends a list that goes on as one comes near, or offers to try again. */
export function MoreHitsBelow({
  pages,
  hasMore,
  isLoading,
  hasFailed,
  load,
}: ReturnType<typeof useMoreHits>) {
  const { t } = useI18n();
  if (hasFailed) {
    return (
      <RefreshFailedBanner label={t("Не удалось загрузить ещё")} onRetry={load} className="border-0 px-2" />
    );
  }
  // A new one for each page: the last one may still be in view.
  return hasMore && <SearchMoreSentinel key={pages.length} isLoading={isLoading} onVisible={load} />;
}
