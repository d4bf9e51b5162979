/*
 * Stands in for content that could not be loaded: an icon, a title and, where given, a description
 * and a retry button. It keeps no state, so the caller decides when it appears, and its alert role
 * has screen readers announce it at once.
 */
import { CloudOff, RefreshCw } from "lucide-react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "./Button";
import { mergeClassNames } from "./mergeClassNames";

interface LoadErrorStateProps {
  title: string;
  description?: string;
  /**
   * Without it no button is drawn. The click event is passed to it as an argument, whatever the
   * type says.
   */
  onRetry?: () => void;
  className?: string;
}

export function LoadErrorState({ title, description, onRetry, className }: LoadErrorStateProps) {
  const { t } = useI18n();
  return (
    <div
      role="alert"
      className={mergeClassNames(
        "flex flex-col items-center justify-center px-4 py-12 text-center",
        className,
      )}
    >
      <CloudOff aria-hidden strokeWidth={1.5} className="mb-2.5 size-8 text-faint-foreground/60" />
      <p className="font-medium text-sm">{title}</p>
      {description && <p className="mt-1.5 max-w-80 text-muted-foreground text-xs">{description}</p>}
      {onRetry && (
        <Button variant="outline" size="sm" className="mt-4" onClick={onRetry}>
          <RefreshCw aria-hidden className="size-3.5" />
          {t("Повторить")}
        </Button>
      )}
    </div>
  );
}
