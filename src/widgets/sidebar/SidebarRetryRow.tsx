import { RefreshCw, TriangleAlert } from "lucide-react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";

export function SidebarRetryRow({ label, onRetry }: { label: string; onRetry(): void }) {
  const { t } = useI18n();
  return (
    <div
      role="alert"
      className="-mx-2 mb-1.5 flex items-center gap-2 border-b ps-4 pe-2 pb-1.5 text-muted-foreground text-xs"
    >
      <TriangleAlert aria-hidden className="size-3.5" />
      <span className="min-w-0 flex-1 truncate">{label}</span>
      <Button variant="ghost" size="sm" onClick={onRetry} className="text-primary text-xs">
        <RefreshCw aria-hidden className="size-3.5" />
        {t("Повторить")}
      </Button>
    </div>
  );
}
