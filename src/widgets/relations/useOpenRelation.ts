import { canOpenRelation, type RelationEntry } from "@/features/relations/relationEntry";
import { useOpenPlace } from "@/features/relations/useOpenPlace";

/** Gives how to open the other side of a relation, or nothing where the viewer can't. */
export function useOpenRelation(): (relation: RelationEntry) => (() => void) | undefined {
  const openPlace = useOpenPlace();
  return (relation) => {
    const { id: threadId, kind: type, stream, bridge, externalThreadId } = relation;
    const place = { threadId, type, streamId: stream?.id, bridgeId: bridge?.id, externalThreadId };
    return canOpenRelation(relation) ? () => openPlace(place) : undefined;
  };
}
