import { useState } from "react";
import { useThreadData } from "@/features/conversation/threadData";
import { useRelatableChats } from "@/features/relations/useRelatableChats";
import { AddRelationPicker } from "./AddRelationPicker";
import { useRelationChanges } from "./useRelationChanges";

/** Relates the open chat to others. */
export function ThreadRelationPicker() {
  const {
    place,
    relations = [],
    relationStreams,
    relationBridges = [],
    channels = [],
  } = useThreadData(({ place, relations, relationStreams, relationBridges, channels }) => ({
    ...{ place, relations, relationStreams, relationBridges, channels },
  }));
  const { add, addOutside, create } = useRelationChanges();
  const [groupId, setGroupId] = useState<string | null>(null);
  const kind = relationBridges.length > 0 ? "bridge" : "channel";
  const groups = kind === "bridge" ? relationBridges : channels;
  const chats = useRelatableChats(place.teamId, kind, groupId);
  const isRelated = (id: string) =>
    relations.some(({ bridge, channel, externalThreadId, ...relation }) =>
      channel
        ? channel.id === groupId && relation.id === id
        : bridge?.id === groupId && externalThreadId === id,
    );
  return (
    <AddRelationPicker
      teamId={place.teamId}
      streams={relationStreams}
      isTaken={(id) => id === place.threadId || relations.some((relation) => relation.id === id)}
      onAdd={add}
      onCreate={relationStreams.length > 0 ? create : undefined}
      outside={
        groups.length > 0
          ? {
              ...{ kind, groups },
              items: (chats.data ?? []).filter(({ id }) => !isRelated(id)),
              isLoading: chats.isFetching,
              onGroupChange: setGroupId,
              onAdd: (groupId, id) => addOutside(kind, groupId, id),
            }
          : undefined
      }
    />
  );
}
