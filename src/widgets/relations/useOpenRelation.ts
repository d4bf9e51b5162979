import { useNavigate } from "react-router";
import type { RelationEntry } from "@/features/relations/relationEntry";
import { useOpenPlace } from "@/features/relations/useOpenPlace";
import { channelThreadPath } from "@/shared/lib/routes/paths";

/** Gives how to open the other side of a relation, or nothing where the viewer can't. */
export function useOpenRelation(): (relation: RelationEntry) => (() => void) | undefined {
  const navigate = useNavigate();
  const openPlace = useOpenPlace();
  return ({ id, kind, accessible, channel, stream, bridge, externalThreadId }) => {
    if (accessible === false) return undefined;
    if (channel) return () => void navigate(channelThreadPath(null, channel.id, id));
    if (kind === "bridge_dialog" && !(bridge && externalThreadId)) return undefined;
    const place = { streamId: stream?.id, bridgeId: bridge?.id, externalThreadId };
    return () => openPlace({ ...place, threadId: id, type: kind });
  };
}
