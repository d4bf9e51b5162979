import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";

export function RelationsNotLoaded({ onRetry }: { onRetry: () => void }) {
  const { t } = useI18n();
  return (
    <p className="text-muted-foreground text-xs">
      {t("Не удалось загрузить связи")} ·{" "}
      <Button variant="link" size="sm" className="h-auto px-0 text-xs" onClick={onRetry}>
        {t("Повторить")}
      </Button>
    </p>
  );
}
