import { useThreadData } from "@/features/conversation/threadData";
import type { ThreadRelationsData } from "@/features/relations/relationEntry";
import { AddRelationPicker } from "./AddRelationPicker";
import { useOutsidePlaces } from "./useOutsidePlaces";
import { useRelationChanges } from "./useRelationChanges";

/** Relates the open chat to others. */
export function ThreadRelationPicker({ relations }: { relations: ThreadRelationsData }) {
  const { teamId, threadId } = useThreadData(({ place }) => place);
  const { list = [], streams } = relations;
  const { add, create } = useRelationChanges();
  return (
    <AddRelationPicker
      teamId={teamId}
      streams={streams}
      isTaken={(id) => id === threadId || list.some((relation) => relation.id === id)}
      onAdd={add}
      onCreate={streams.length > 0 ? create : undefined}
      outside={useOutsidePlaces(relations)}
    />
  );
}
