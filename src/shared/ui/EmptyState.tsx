import type { LucideIcon } from "lucide-react";
import { memo, type ReactNode } from "react";
import { mergeClassNames } from "./mergeClassNames";

interface EmptyStateProps {
  icon: LucideIcon;
  title: string;
  description?: string;
  action?: ReactNode;
  className?: string;
  compact?: boolean;
}

export const EmptyState = memo(function EmptyState({
  icon: Icon,
  title,
  description,
  action,
  className,
  compact = false,
}: EmptyStateProps) {
  return (
    <div
      className={mergeClassNames(
        "flex flex-col items-center justify-center text-center transition duration-sheet ease-out starting:translate-y-1.5 starting:opacity-0",
        compact ? "gap-1.5 py-6" : "flex-1 gap-2.5 px-4 py-12",
        className,
      )}
    >
      <Icon
        aria-hidden
        strokeWidth={1.5}
        className={mergeClassNames("text-faint-foreground/60", compact ? "size-5" : "size-8")}
      />
      <p className={mergeClassNames("text-sm", compact ? "text-muted-foreground" : "font-medium")}>{title}</p>
      {description && !compact && (
        <p className="-mt-1 max-w-80 text-balance text-muted-foreground text-xs">{description}</p>
      )}
      {action && <div className="mt-2">{action}</div>}
    </div>
  );
});
