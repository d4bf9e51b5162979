import type { ReactNode } from "react";
import { offers } from "@/shared/config/contours";
import { WORKSPACE_CARD_CLASS } from "@/shared/ui/panes/paneStyles";

/**
 * The list of conversations as a card on the canvas; above it, in a band of its own, what leads through them. Where
 * there are no folders the card takes the whole column.
 */
export function WorkspaceColumn({ top, children }: { top: ReactNode; children: ReactNode }) {
  if (!offers("folders")) {
    return (
      <div className="flex h-full flex-col border-e bg-card">
        <div className="h-header shrink-0 px-3">{top}</div>
        <div className="min-h-0 flex-1">{children}</div>
      </div>
    );
  }
  return (
    <div className="flex h-full flex-col px-3 pb-3">
      <div className="h-[calc(var(--spacing-header)+--spacing(9))] shrink-0">{top}</div>
      <div className={`${WORKSPACE_CARD_CLASS} min-h-0 flex-1 shadow-card`}>{children}</div>
    </div>
  );
}
