import { canOpenRelation, type RelationEntry } from "@/features/relations/relationEntry";
import { relationPlace, useOpenPlace } from "@/features/relations/useOpenPlace";

/** Gives how to open the other side of a relation, or nothing where the viewer can't. */
export function useOpenRelation(): (relation: RelationEntry) => (() => void) | undefined {
  const openPlace = useOpenPlace();
  return (relation) => (canOpenRelation(relation) ? () => openPlace(relationPlace(relation)) : undefined);
}
