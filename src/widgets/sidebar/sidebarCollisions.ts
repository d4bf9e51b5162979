import {
  type ClientRect,
  type Collision,
  type CollisionDetection,
  closestCenter,
  type DroppableContainer,
  pointerWithin,
} from "@dnd-kit/core";
import type { DraggedRow, SidebarDrag, SidebarDrop } from "@/features/sidebar-items/dragging";
import { sidebarItemKey } from "@/features/sidebar-items/items";

/** Pinned rows catch a dragged one also from the gaps between them. */
const PIN_REACH_PX = 6;

/** Folders change places with folders; rows land on what the pointer is over. */
export const sidebarCollisionDetection: CollisionDetection = (args) => {
  const drag: SidebarDrag | undefined = args.active.data.current?.drag;
  const { droppableContainers, pointerCoordinates, droppableRects } = args;
  const dropOf = (container?: { data: { current?: { drop?: SidebarDrop } } }) =>
    container?.data.current?.drop;
  const ofType = (type: SidebarDrop["type"]) =>
    droppableContainers.filter((container) => dropOf(container)?.type === type);
  if (drag?.type === "folder-column") return nearestColumns(args, ofType("folder-column"));
  if (drag?.type !== "row") return closestCenter({ ...args, droppableContainers: ofType("folder-chip") });
  if (!pointerCoordinates) return [];

  const { x, y } = pointerCoordinates;
  let nearest: (Collision & { distance: number }) | null = null;
  for (const container of droppableContainers) {
    const drop = dropOf(container);
    const rect = droppableRects.get(container.id);
    if (drop?.type !== "row" || !rect || !arePinNeighbours(drag, drop)) continue;
    const distance = Math.max(rect.top - y, y - rect.bottom, 0);
    const isBeside = x < rect.left || x > rect.right;
    if (isBeside || distance > (nearest?.distance ?? PIN_REACH_PX)) continue;
    nearest = { id: container.id, data: { droppableContainer: container }, distance };
  }
  if (nearest) return [nearest];
  const folders = droppableContainers.filter((container) => dropOf(container)?.type !== "row");
  return pointerWithin({ ...args, droppableContainers: folders });
};

/** Columns are of all heights, so only the way sideways counts. */
function nearestColumns(
  { collisionRect, droppableRects }: Parameters<CollisionDetection>[0],
  columns: DroppableContainer[],
): Collision[] {
  const centreOf = ({ left, width }: ClientRect) => left + width / 2;
  return columns
    .flatMap((droppableContainer) => {
      const rect = droppableRects.get(droppableContainer.id);
      if (!rect) return [];
      const distance = Math.abs(centreOf(rect) - centreOf(collisionRect));
      return { id: droppableContainer.id, data: { droppableContainer }, distance };
    })
    .sort((a, b) => a.distance - b.distance);
}

/** Two pins of one list. */
function arePinNeighbours(drag: DraggedRow, drop: DraggedRow): boolean {
  const [from, to] = [drag, drop].map(({ item, pinIndex }) =>
    pinIndex === undefined ? undefined : item.pinFolderId,
  );
  return from !== undefined && from === to && sidebarItemKey(drag.item) !== sidebarItemKey(drop.item);
}
