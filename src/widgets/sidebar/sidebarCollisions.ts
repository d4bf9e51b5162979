import { type Collision, type CollisionDetection, closestCenter, pointerWithin } from "@dnd-kit/core";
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
  const folders = droppableContainers.filter((container) => dropOf(container)?.type === "folder-chip");
  if (drag?.type !== "row") return closestCenter({ ...args, droppableContainers: folders });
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
  return nearest ? [nearest] : pointerWithin({ ...args, droppableContainers: folders });
};

/** Two pins of one list. */
function arePinNeighbours(drag: DraggedRow, drop: DraggedRow): boolean {
  const [from, to] = [drag, drop].map(({ item, pinIndex }) =>
    pinIndex === undefined ? undefined : item.pinFolderId,
  );
  return from !== undefined && from === to && sidebarItemKey(drag.item) !== sidebarItemKey(drop.item);
}
