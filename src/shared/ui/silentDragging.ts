/**
 * For a `DndContext` where only the pointer drags, and the keyboard does the same in another way: there is nothing to
 * explain, and the library's own words would be English and name ids.
 */
export const SILENT_DRAGGING = {
  announcements: {
    onDragStart: () => undefined,
    onDragOver: () => undefined,
    onDragEnd: () => undefined,
    onDragCancel: () => undefined,
  },
  screenReaderInstructions: { draggable: "" },
};
