import { TriangleAlert } from "lucide-react";
import { useEffect } from "react";
import { isRouteErrorResponse, useRouteError } from "react-router";
import { telemetry } from "@/shared/lib/diagnostics/telemetry";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";

/** As the browsers word it when a part of the client could not be loaded. */
const LOST_FILE = /dynamically imported module|module script failed|unable to preload/i;

export function AppErrorPage() {
  const { t } = useI18n();
  const error = useRouteError();
  const description = describe(error);
  const isFileLost = LOST_FILE.test(description);
  useEffect(() => telemetry.captureException(error), [error]);

  return (
    <div
      role="alert"
      className="flex h-full min-h-96 flex-col items-center justify-center gap-4 px-6 text-center transition-opacity duration-sheet ease-out starting:opacity-0"
    >
      <TriangleAlert aria-hidden strokeWidth={1.5} className="size-14 text-destructive/50" />
      <h1 className="font-semibold text-xl">{t("Ошибка приложения")}</h1>
      <p className="max-w-96 text-muted-foreground">
        {isFileLost
          ? t("Попробуйте обновить страницу. Мы уже сделали автоматическую попытку восстановления.")
          : t("Произошла неожиданная ошибка. Обновите страницу и повторите действие.")}
      </p>
      {!isFileLost && (
        <pre className="wrap-anywhere max-h-40 max-w-full overflow-y-auto whitespace-pre-wrap text-muted-foreground text-xs">
          {description}
        </pre>
      )}
      <Button variant="outline" onClick={() => location.reload()}>
        {t("Перезагрузить страницу")}
      </Button>
    </div>
  );
}

function describe(error: unknown): string {
  return isRouteErrorResponse(error) ? `${error.status} ${error.statusText}` : String(error);
}
