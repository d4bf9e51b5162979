import type { ReactNode } from "react";
import { WORKSPACE_CARD_CLASS } from "@/shared/ui/panes/paneStyles";

/** The list of conversations as a card on the canvas. */
export function WorkspaceColumn({ children }: { children: ReactNode }) {
  return (
    <div className="h-full p-3">
      <div className={`${WORKSPACE_CARD_CLASS} shadow-card`}>{children}</div>
    </div>
  );
}
