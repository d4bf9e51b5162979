import type { LucideIcon } from "lucide-react";
import { CONTEXT_MENU_ITEM_ICON, CONTEXT_MENU_ITEM_LAYOUT } from "./ContextMenu";

interface SheetMenuItemProps {
  icon: LucideIcon;
  label: string;
  /** Stands at the end of the row. */
  state?: string;
  disabled?: boolean;
  onClick: () => void;
}

/** A choice in what slides or pops up on phones. */
export function SheetMenuItem({ icon: Icon, label, state, disabled, onClick }: SheetMenuItemProps) {
  return (
    <button
      type="button"
      disabled={disabled}
      className={`${CONTEXT_MENU_ITEM_LAYOUT} ${CONTEXT_MENU_ITEM_ICON} outline-none focus-visible:bg-accent active:bg-accent disabled:opacity-45`}
      onClick={onClick}
    >
      <Icon aria-hidden />
      {label}
      {state && <span className="ms-auto ps-3 font-normal text-muted-foreground">{state}</span>}
    </button>
  );
}
