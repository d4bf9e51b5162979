import { appsErrorText } from "@/entities/apps/texts";
import type { InstallationWake } from "@/entities/apps/useInstallationWake";
import { translate } from "@/shared/lib/i18n/translate";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";

/** In the place of an app's frame where there is little room. */
export function AppFrameErrorPanel({ text, onRetry }: { text: string; onRetry: () => void }) {
  const { t } = useI18n();
  return (
    <div role="alert" className="flex h-full flex-col items-center justify-center gap-2 p-4 text-center">
      <p className="text-muted-foreground text-ui">{text}</p>
      <Button size="sm" variant="ghost" onClick={onRetry}>
        {t("Повторить")}
      </Button>
    </div>
  );
}

/** Why an app can't be shown yet; null while it may still come by itself. */
export function wakeStatusText({ status, error }: InstallationWake): string | null {
  switch (status) {
    case "failed":
      return translate("В приложении неполадки — мы уже знаем и скоро исправим.");
    case "slow":
      return translate("Приложение долго просыпается.");
    case "stopped":
      return translate("Приложение остановлено.");
    case "error":
      return appsErrorText(error, translate("Не удалось открыть приложение"));
    default:
      return null;
  }
}
