import { useDraggable, useDroppable } from "@dnd-kit/core";
import type { ReactNode } from "react";
import type { DraggedRow } from "@/features/sidebar-items/dragging";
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
  const id = `row:${folderId ?? "all"}:${key}`;
  const { setNodeRef, listeners, isDragging } = useDraggable({ id, data: { drag: row } });
  const offset = useSidebarDragStore(({ pinShift }) => pinOffset(pinShift, item.pinFolderId, pinIndex));
  return (
    <div
      ref={setNodeRef}
      data-flip-key={key}
      {...listeners}
      style={offset ? { transform: `translateY(${offset}px)` } : undefined}
      className={mergeClassNames(
        "relative",
        className,
        offset !== 0 && "transition-transform duration-panel ease-out",
        isDragging && "opacity-40",
      )}
    >
      {children}
      {pinIndex !== undefined && <PinPlace id={`pin:${id}`} row={row} />}
    </div>
  );
}

/** Only pinned rows pay for being watched as a target. */
function PinPlace({ id, row }: { id: string; row: DraggedRow }) {
  const { setNodeRef } = useDroppable({ id, data: { drop: row } });
  return <span ref={setNodeRef} aria-hidden className="pointer-events-none absolute inset-0" />;
}
