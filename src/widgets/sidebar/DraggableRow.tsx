import type { ReactNode } from "react";
import type { DraggedRow } from "@/features/sidebar-items/dragging";
import { useDragPlace } from "@/features/sidebar-items/dragPlaces";
import { type SidebarItem, sidebarItemKey } from "@/features/sidebar-items/items";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { pinOffset, useSidebarDragStore } from "./sidebarDragStore";

interface DraggableRowProps {
  item: SidebarItem;
  /** Whose list it stands in; null for the list of everything. */
  folderId: string | null;
  /** Of pinned rows: the place among them. */
  pinIndex?: number;
  className?: string;
  children: ReactNode;
}

/** A row that can be dragged to a folder, and a pinned one to the place of another. */
export function DraggableRow({ item, folderId, pinIndex, className, children }: DraggableRowProps) {
  const key = sidebarItemKey(item);
  const row: DraggedRow = { type: "row", item, folderId, pinIndex };
  // Only pinned rows pay for being watched as a target.
  const place = useDragPlace(`row:${folderId ?? "all"}:${key}`, {
    drag: row,
    drop: pinIndex === undefined ? undefined : row,
  });
  const offset = useSidebarDragStore(({ pinShift }) => pinOffset(pinShift, item.pinFolderId, pinIndex));
  return (
    <div
      ref={place}
      data-flip-key={key}
      style={offset ? { transform: `translateY(${offset}px)` } : undefined}
      className={mergeClassNames(
        "relative data-dragging:opacity-40",
        className,
        offset !== 0 && "transition-transform duration-panel ease-out",
      )}
    >
      {children}
    </div>
  );
}
