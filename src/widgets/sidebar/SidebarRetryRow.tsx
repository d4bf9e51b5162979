import { RefreshCw, TriangleAlert } from "lucide-react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";

export function SidebarRetryRow({ label, onRetry }: { label: string; onRetry(): void }) {
  const { t } = useI18n();
  return (
    <div role="alert" className="flex min-h-10 items-center gap-2 px-2 text-muted-foreground text-ui">
      <TriangleAlert aria-hidden className="size-4 text-warning" />
      <span className="min-w-0 flex-1 truncate">{label}</span>
      <Button variant="ghost" size="sm" onClick={onRetry}>
        <RefreshCw aria-hidden />
        {t("Повторить")}
      </Button>
    </div>
  );
}
