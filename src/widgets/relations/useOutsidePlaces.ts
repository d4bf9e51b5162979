import { useState } from "react";
import { useThreadData } from "@/features/conversation/threadData";
import type { RelationEntry, ThreadRelationsData } from "@/features/relations/relationEntry";
import { useRelatableChats } from "@/features/relations/useRelatableChats";
import type { OutsidePlaces } from "./OutsidePlaceForm";
import { useRelationChanges } from "./useRelationChanges";

const NONE: readonly RelationEntry[] = [];

/** What of the bridges or channels of the workspace the open chat can still be related to; nothing where it has none. */
export function useOutsidePlaces(relations: ThreadRelationsData | undefined): OutsidePlaces | undefined {
  const { list = NONE, bridges = [], channels = [] } = relations ?? {};
  const { teamId } = useThreadData(({ place }) => place);
  const { addOutside } = useRelationChanges();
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
  if (groups.length === 0) return undefined;
  return {
    kind,
    groups,
    items: (chats.items ?? []).filter(({ id }) => !isRelated(id)),
    isLoading: chats.isLoading,
    onGroupChange: setGroupId,
    onAdd: (groupId, id) => addOutside(kind, groupId, id),
  };
}
