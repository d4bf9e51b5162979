import { RefreshCw, TriangleAlert } from "lucide-react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "../mergeClassNames";

interface RefreshFailedBannerProps {
  label?: string;
  onRetry: () => void;
  className?: string;
}

/** Stands above a list that still shows older data. */
export function RefreshFailedBanner({ label, onRetry, className }: RefreshFailedBannerProps) {
  const { t } = useI18n();
  return (
    <div
      className={mergeClassNames(
        "flex h-8 w-full shrink-0 items-center gap-2 border-border border-b px-4 text-muted-foreground text-xs",
        className,
      )}
    >
      <TriangleAlert aria-hidden className="size-3.5" />
      <span className="min-w-0 truncate">{label ?? t("Не удалось обновить")}</span>
      <button
        type="button"
        onClick={onRetry}
        className="ml-auto flex shrink-0 items-center gap-1 rounded-xs font-medium text-primary focus-visible:focus-ring"
      >
        <RefreshCw aria-hidden className="size-3.5" />
        {t("Повторить")}
      </button>
    </div>
  );
}
