import { useDraggable } from "@dnd-kit/core";
import type { ReactNode } from "react";
import { useAppOp } from "@/entities/apps/operationsStore";
import { type AppsLayoutItem, layoutItemKey, layoutItemRef } from "@/entities/apps-layout/model";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import type { RailDrag, RailDragItem } from "./useRailDrag";

interface RailSlotProps {
  item: AppsLayoutItem;
  /** In the whole layout. */
  index: number;
  drag: RailDrag | null;
  /** The item has been let go here, so it doesn't slide from its old place. */
  hasLanded: boolean;
  children: ReactNode;
}

/** A place in the rail: what stands there can be dragged, and something else dropped on it or beside it. */
export function RailSlot({ item, index, drag, hasLanded, children }: RailSlotProps) {
  const key = layoutItemKey(item);
  const data: RailDragItem = { ref: layoutItemRef(item), from: "rail" };
  const isBusy = useAppOp(item.type === "app" ? item.id : null) !== null;
  const { setNodeRef, listeners, isDragging } = useDraggable({ id: `rail:${key}`, data, disabled: isBusy });
  const target = drag?.target;
  const edge = target?.is === "insert" && target.barKey === key ? target.barEdge : null;
  const isTarget =
    (target?.is === "merge" && key === `app:${target.appId}`) ||
    (target?.is === "into-stack" && key === `stack:${target.stackId}`);
  return (
    <div
      ref={setNodeRef}
      {...listeners}
      data-rail-slot={key}
      data-rail-index={index}
      data-flip-key={hasLanded ? undefined : key}
      data-drop-target={isTarget || undefined}
      className={mergeClassNames("group/slot relative w-full shrink-0", isDragging && "opacity-30")}
    >
      {children}
      {edge && (
        <span
          data-testid="rail-drop-bar"
          className={mergeClassNames(
            "absolute inset-x-[18px] h-[3px] rounded-full bg-primary",
            edge === "top" ? "-top-[5.5px]" : "-bottom-[5.5px]",
          )}
        />
      )}
    </div>
  );
}

/** For the icon in a slot: it grows when something would fall into it. */
export const DROP_TARGET_CLASS =
  "rounded-xl transition-transform duration-hover group-data-drop-target/slot:scale-114 group-data-drop-target/slot:outline-2 group-data-drop-target/slot:outline-primary group-data-drop-target/slot:outline-offset-2";
