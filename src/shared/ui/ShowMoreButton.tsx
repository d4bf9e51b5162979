import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button, type ButtonProps } from "./Button";

interface ShowMoreButtonProps extends Pick<ButtonProps, "variant" | "className"> {
  /** As `useInfiniteQuery` gives it. */
  list: {
    hasNextPage: boolean;
    isFetchingNextPage: boolean;
    isFetchNextPageError: boolean;
    isPaused: boolean;
    fetchNextPage(): unknown;
  };
}

/** Ends a list that goes on only when one asks. */
export function ShowMoreButton({ list, ...look }: ShowMoreButtonProps) {
  const { t } = useI18n();
  const { hasNextPage, isFetchingNextPage, isFetchNextPageError, isPaused, fetchNextPage } = list;
  if (!hasNextPage) return null;
  const hasFailed = isFetchNextPageError && !isFetchingNextPage;
  return (
    <>
      {(isPaused || hasFailed) && (
        <p role="alert" className="pt-2 text-center text-muted-foreground text-xs">
          {isPaused ? t("Нет подключения") : t("Не удалось загрузить ещё")}
        </p>
      )}
      <Button {...look} disabled={isFetchingNextPage} onClick={() => void fetchNextPage()}>
        {isFetchingNextPage ? t("Загружаем…") : hasFailed ? t("Повторить") : t("Показать ещё")}
      </Button>
    </>
  );
}
