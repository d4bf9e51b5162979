import { canOpenRelation, type RelationEntry } from "@/features/relations/relationEntry";
import { useOpenPlace } from "@/features/relations/useOpenPlace";

/** Gives how to open the other side of a relation, or nothing where the viewer can't. */
export function useOpenRelation(): (relation: RelationEntry) => (() => void) | undefined {
  const openPlace = useOpenPlace();
  return (relation) => {
    const { id: threadId, kind: type, stream, channel, bridge, externalThreadId } = relation;
    const ids = { streamId: stream?.id, channelId: channel?.id, bridgeId: bridge?.id };
    const place = { threadId, type, ...ids, externalThreadId };
    return canOpenRelation(relation) ? () => openPlace(place) : undefined;
  };
}
