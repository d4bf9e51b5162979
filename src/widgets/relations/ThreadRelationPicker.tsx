import { useState } from "react";
import { useThreadData } from "@/features/conversation/threadData";
import type { RelationEntry, ThreadRelationsData } from "@/features/relations/relationEntry";
import { useRelatableChats } from "@/features/relations/useRelatableChats";
import { AddRelationPicker } from "./AddRelationPicker";
import { useRelationChanges } from "./useRelationChanges";

const NONE: readonly RelationEntry[] = [];

/** Relates the open chat to others. */
export function ThreadRelationPicker({ relations }: { relations: ThreadRelationsData }) {
  const { teamId, threadId } = useThreadData(({ place }) => place);
  const { list = NONE, streams, bridges = [], channels = [] } = relations;
  const { add, addOutside, create } = useRelationChanges();
  const [groupId, setGroupId] = useState<string | null>(null);
  const kind = bridges.length > 0 ? "bridge" : "channel";
  const groups = kind === "bridge" ? bridges : channels;
  const chats = useRelatableChats(teamId, kind, groupId);
  const isRelated = (id: string) =>
    list.some(({ bridge, channel, externalThreadId, ...relation }) =>
      channel
        ? channel.id === groupId && relation.id === id
        : bridge?.id === groupId && externalThreadId === id,
    );
  return (
    <AddRelationPicker
      teamId={teamId}
      streams={streams}
      isTaken={(id) => id === threadId || list.some((relation) => relation.id === id)}
      onAdd={add}
      onCreate={streams.length > 0 ? create : undefined}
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
