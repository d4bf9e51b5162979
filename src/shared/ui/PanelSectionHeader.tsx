/*
 * Draws the heading row of a panel section: icon, title and count on the left, actions on the
 * right. A long title is cut short, while the actions keep their width.
 */
import type { LucideIcon } from "lucide-react";
import type { ReactNode } from "react";
import { mergeClassNames } from "./mergeClassNames";

interface PanelSectionHeaderProps {
  icon: LucideIcon;
  title: string;
  /**
   * Zero and absent differ: 0 shows a "0" badge and fades the heading, while without a count there
   * is no badge and the usual colour stays.
   */
  count?: number;
  actions?: ReactNode;
}

export function PanelSectionHeader({ icon: Icon, title, count, actions }: PanelSectionHeaderProps) {
  return (
    <div className="mb-2.5 flex min-h-6 items-center justify-between gap-2">
      <div
        className={mergeClassNames(
          "flex min-w-0 items-center gap-2 font-semibold text-2xs",
          count === 0 ? "text-faint-foreground" : "text-muted-foreground",
        )}
      >
        <Icon aria-hidden className="size-3.5" />
        <span className="truncate uppercase tracking-[0.04em]">{title}</span>
        {count !== undefined && <span className="rounded-full bg-accent px-1.5 leading-4">{count}</span>}
      </div>
      {actions && <div className="flex shrink-0 gap-0.5">{actions}</div>}
    </div>
  );
}
