import { CloudAlert, SearchX } from "lucide-react";
import type { SearchResults } from "@/features/search/records";
import { useSearchPanelStore } from "@/features/search/searchPanelStore";
import type { useTeamSearchResults } from "@/features/search/useTeamSearchResults";
import { ApiError } from "@/shared/lib/http/ApiError";
import { isRetryableErrorCode } from "@/shared/lib/http/errors";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useDelayedFlag } from "@/shared/lib/react/useDelayedFlag";
import { isAccessDeniedError } from "@/shared/lib/session/errors";
import { Button } from "@/shared/ui/Button";
import { EmptyState } from "@/shared/ui/EmptyState";
import { LoadErrorState } from "@/shared/ui/LoadErrorState";
import { ChatPickerSkeleton } from "@/shared/ui/pickers/ChatPickerSkeleton";
import { OfflineNotice } from "@/shared/ui/placeholders/OfflineNotice";
import { SearchList } from "./SearchList";
import { type SearchTab, searchSections } from "./searchSections";

interface SearchOutcomeProps {
  teamId: string;
  search: ReturnType<typeof useTeamSearchResults>;
  /** Undefined until something is known of the query. */
  results: SearchResults | undefined;
  tab: SearchTab;
  onChooseTab: (tab: SearchTab) => void;
  onOpened?: () => void;
}

/** What came of a query, also when that is nothing. */
export function SearchOutcome({ teamId, search, results, tab, onChooseTab, onOpened }: SearchOutcomeProps) {
  const { t } = useI18n();
  const { answer, query, scope, textLength } = search;
  const isSlow = useDelayedFlag(answer.isFetching && !results);
  const retry = () => void answer.refetch();

  if (textLength === 1) return <Note>{t("Введите минимум 2 символа")}</Note>;
  if (!query) return null;
  if (answer.isError) return <SearchFailure error={answer.error} onRetry={retry} />;
  if (search.isWaiting) {
    return <OfflineNotice description={t("Поиск продолжится, как только появится сеть")} />;
  }
  if (!results) return isSlow && <ChatPickerSkeleton rows={6} />;
  if (searchSections(results, "all").length === 0) {
    return <NothingFound results={results} query={query} isInChat={scope !== null} onRetry={retry} />;
  }
  return (
    <>
      {results.isPartial && <Note>{t("Выдача может быть неполной — повторите запрос позже")}</Note>}
      {results.isUsernameLimited && <Note>{t("Поиск по username временно недоступен")}</Note>}
      <SearchList
        teamId={teamId}
        query={query}
        threadId={scope?.threadId}
        results={results}
        answer={answer.isPlaceholderData ? undefined : answer.data}
        tab={tab}
        onChooseTab={onChooseTab}
        onOpened={onOpened}
      />
    </>
  );
}

const Note = ({ children }: { children: string }) => (
  <p role="status" className="px-2 py-1.5 text-muted-foreground text-xs">
    {children}
  </p>
);

function SearchFailure({ error, onRetry }: { error: Error | null; onRetry: () => void }) {
  const { t } = useI18n();
  if (isAccessDeniedError(error)) {
    return (
      <LoadErrorState
        title={t("Нет доступа к поиску")}
        description={t("Похоже, у вас нет прав на поиск в этой тиме")}
      />
    );
  }
  const code = error instanceof ApiError ? error.errorCode : null;
  return isRetryableErrorCode(code) || code === "SEARCH_FAILED" ? (
    <LoadErrorState
      title={t("Сервер временно недоступен")}
      description={t("Попробуйте повторить поиск через некоторое время")}
      onRetry={onRetry}
    />
  ) : (
    <LoadErrorState title={t("Поиск не удался")} onRetry={onRetry} />
  );
}

function NothingFound({
  results: { isPartial, isUsernameLimited },
  query,
  isInChat,
  onRetry,
}: {
  results: SearchResults;
  query: string;
  isInChat: boolean;
  onRetry: () => void;
}) {
  const { t } = useI18n();
  if (isPartial) {
    return (
      <div role="status">
        <EmptyState
          icon={CloudAlert}
          title={t("Выдача может быть неполной")}
          description={t("Часть данных сейчас недоступна — повторите запрос")}
          action={
            <Button variant="outline" size="sm" onClick={onRetry}>
              {t("Повторить")}
            </Button>
          }
        />
      </div>
    );
  }
  return (
    <div role="status">
      <EmptyState
        icon={SearchX}
        title={t("Ничего не нашлось")}
        description={
          isUsernameLimited
            ? t(
                "По запросу «{{query}}» ничего не нашлось. Поиск по username временно недоступен — повторите через минуту",
                { query },
              )
            : t("По запросу «{{query}}» ничего не нашлось", { query })
        }
        action={
          isInChat && (
            <Button
              variant="outline"
              size="sm"
              onClick={() => useSearchPanelStore.getState().openSearchIn(null)}
            >
              {t("Искать везде")}
            </Button>
          )
        }
      />
    </div>
  );
}
