import type { QueryClient } from "@tanstack/react-query";
import { createRelation, deleteRelation } from "@/entities/relations/api";
import {
  neighbourFromRelation,
  type RelationNeighbour,
  type RelationSideTarget,
  removeRelationNeighbour,
  threadRelationTarget,
  upsertRelationNeighbour,
} from "@/entities/relations/records";
import { isRelationGoneError, relationErrorMessage } from "@/entities/relations/texts";
import { threadDetailsCache } from "@/entities/threads/cache";
import { isAbortError } from "@/shared/lib/async/abort";
import { createRelatedThreads, explainNewChat, orExplain, refetchStreamChats } from "./changes";
import type { RelationChanges } from "./relationEntry";

type Id = string;

const queryKeyOf = threadDetailsCache.keys.relationNeighbours;
const resolve = async () => {};

/** Where each relation is a record of its own. */
export function createNeighbourChanges(
  client: QueryClient,
  thread: { teamId: string; threadId: Id; streamId?: Id | null },
): RelationChanges {
  const createRelated = createRelatedThreads(thread.teamId);

  async function relate(target: RelationSideTarget) {
    const queryKey = queryKeyOf(thread);
    const here = threadRelationTarget(thread.threadId, thread.streamId);
    const relation = await createRelation(thread.teamId, [here, target]);
    const neighbour = neighbourFromRelation(relation, thread.threadId);
    if (!neighbour) return client.invalidateQueries({ queryKey });
    client.setQueryData<RelationNeighbour[]>(queryKey, (known = []) =>
      upsertRelationNeighbour(known, neighbour),
    );
  }
  const explain = (fallback: string) => (error: unknown) => relationErrorMessage(error, fallback);

  return {
    onAddRelation: (id: Id, streamId?: Id | null) =>
      orExplain(() => relate(threadRelationTarget(id, streamId)), explain("Не удалось добавить связь")),
    onAddBridgeRelation: (bridgeId: string, externalThreadId: string) =>
      orExplain(
        () => relate({ type: "bridge_dialog", bridgeId, externalThreadId }),
        explain("Не удалось добавить связь"),
      ),

    async onCreateAndAddRelation(streamId: Id, title: string) {
      const name = title.trim();
      if (!name) return;
      const relateNew = (id: Id) =>
        orExplain(
          () => relate(threadRelationTarget(id, streamId)),
          explain("Чат создан, но связать его не удалось"),
        );
      try {
        await orExplain(() => createRelated(streamId, name, relateNew), explainNewChat);
      } finally {
        await refetchStreamChats(client, thread.teamId, streamId);
      }
    },

    async onRemoveRelation(id: Id) {
      const known = client.getQueryData<RelationNeighbour[]>(queryKeyOf(thread));
      const neighbour =
        known?.find(({ relationId }) => relationId === id) ?? known?.find(({ side }) => side.threadId === id);
      if (!known || !neighbour) return;
      const queryKey = queryKeyOf(thread);
      client.setQueryData(queryKey, removeRelationNeighbour(known, neighbour.relationId));
      await orExplain(async () => {
        try {
          await deleteRelation(thread.teamId, neighbour.relationId);
        } catch (error) {
          if (isRelationGoneError(error)) return;
          if (isAbortError(error)) return;
          // Only this one comes back: others may have come or gone meanwhile.
          client.setQueryData<RelationNeighbour[]>(queryKey, (now = []) =>
            removeRelationNeighbour(now, neighbour.relationId).toSpliced(
              known.indexOf(neighbour),
              0,
              neighbour,
            ),
          );
          throw error;
        }
      }, explain("Не удалось удалить связь"));
    },

    onAddChannelRelation: resolve,
    onRemoveChannelRelation: resolve,
  };
}
