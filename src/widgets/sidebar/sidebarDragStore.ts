import { create } from "zustand";

/** A pinned row on its way to another place among the pinned rows of its list. */
interface PinShift {
  folderId: string | null;
  from: number;
  to: number;
  /** The height of one place. */
  step: number;
}

interface SidebarDragState {
  /** Also for a moment after the drop, while the list takes its new order. */
  isDragging: boolean;
  pinShift: PinShift | null;
}

/** Apart from the kit's own state, which changes with every move of the pointer. */
export const useSidebarDragStore = create<SidebarDragState>()(() => ({
  isDragging: false,
  pinShift: null,
}));

const SETTLE_MS = 300;

let settling: ReturnType<typeof setTimeout> | undefined;

export function startDrag(): void {
  clearTimeout(settling);
  useSidebarDragStore.setState({ isDragging: true });
}

export function endDrag(): void {
  clearTimeout(settling);
  settling = setTimeout(() => useSidebarDragStore.setState({ isDragging: false }), SETTLE_MS);
}

/** How far a pinned row gives way: the others close the gap and open one where the dragged row would land. */
export function pinOffset(
  shift: PinShift | null,
  folderId: string | null | undefined,
  index: number | undefined,
): number {
  if (!shift || index === undefined || shift.folderId !== folderId) return 0;
  const { from, to, step } = shift;
  if (index === from) return (to - from) * step;
  if (from < index && index <= to) return -step;
  if (to <= index && index < from) return step;
  return 0;
}
