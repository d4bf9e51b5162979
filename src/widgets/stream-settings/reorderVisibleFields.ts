import { arrayMove } from "@dnd-kit/sortable";

/** Moves one of the visible fields to the place of another; what isn't shown keeps its place. */
export function reorderVisibleFields<Field extends { id: string }>(
  fields: readonly Field[],
  visible: readonly Field[],
  draggedId: string,
  targetId: string,
): Field[] | null {
  const from = visible.findIndex(({ id }) => id === draggedId);
  const to = visible.findIndex(({ id }) => id === targetId);
  if (from < 0 || to < 0) return null;
  const moved = arrayMove([...visible], from, to).values();
  return fields.map((field) => (visible.includes(field) ? (moved.next().value ?? field) : field));
}
