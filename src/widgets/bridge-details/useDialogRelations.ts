import { useQuery, useQueryClient } from "@tanstack/react-query";
import { createRelation, deleteRelation } from "@/entities/relations/api";
import { type DialogPlace, dialogRelationsQuery } from "@/entities/relations/queries";
import { removeRelationNeighbour } from "@/entities/relations/records";
import { isRelationGoneError, relationErrorMessage } from "@/entities/relations/texts";
import { useTeamStreamsQuery } from "@/entities/streams/chatLists";
import { isAbortError } from "@/shared/lib/async/abort";
import { appToast } from "@/shared/lib/toast";

/** The relations of a dialog, and what changes them. */
export function useDialogRelations({ teamId, bridgeId, dialogId }: DialogPlace) {
  const client = useQueryClient();
  const query = dialogRelationsQuery({ teamId, bridgeId, dialogId });
  const { queryKey } = query;
  const { data: list, isError, refetch } = useQuery({ ...query, refetchOnMount: "always" });
  const streams = useTeamStreamsQuery(teamId).data ?? [];
  const reload = () => client.invalidateQueries({ queryKey });
  const explain = (error: unknown, otherwise: string) => {
    if (!isAbortError(error)) appToast.error(relationErrorMessage(error, otherwise));
  };

  /** Rejects when nothing was done. */
  async function add(threadId: string, streamId: string): Promise<void> {
    const here = { type: "bridge_dialog", bridgeId, externalThreadId: dialogId } as const;
    try {
      await createRelation(teamId, [here, { type: "stream_thread", streamId, threadId }]);
    } catch (error) {
      explain(error, "Не удалось добавить связь");
      throw error;
    }
    await reload();
  }

  async function remove(relationId: string): Promise<void> {
    await client.cancelQueries({ queryKey });
    client.setQueryData(queryKey, (known) => known && removeRelationNeighbour(known, relationId));
    try {
      await deleteRelation(teamId, relationId);
    } catch (error) {
      if (!isRelationGoneError(error)) explain(error, "Не удалось удалить связь");
    }
    await reload();
  }
  return {
    list,
    isError,
    refetch: () => void refetch(),
    streams,
    add,
    remove: (id: string) => void remove(id),
  };
}
