import { useQueryClient } from "@tanstack/react-query";
import { useState } from "react";
import { boardThreadsCache } from "@/entities/streams/boardThreadsCache";
import type { StreamKey } from "@/entities/streams/cache";
import { useStreamThreadActions } from "@/entities/streams/threadActions";
import { useStableCallback } from "@/shared/lib/react/useStableCallback";
import { type KanbanColumnData, type KanbanMoves, nextPositionIn } from "./kanbanColumns";

const NO_MOVES: KanbanMoves = new Map();

/** Cards that were dropped into another column stand there at once, and go back when the service refuses. */
export function useKanbanMoves(stream: StreamKey) {
  const client = useQueryClient();
  const { changeStatus } = useStreamThreadActions(stream);
  const [moves, setMoves] = useState(NO_MOVES);

  const moveThread = useStableCallback(async (threadId: string, column: KanbanColumnData) => {
    const move = { columnId: column.id, position: nextPositionIn(column) };
    setMoves((others) => new Map(others).set(threadId, move));
    try {
      await changeStatus(threadId, column.id || null, column.name);
      // Only the service knows the card's new place; without it the card would jump on its way.
      const queryKey = boardThreadsCache.keys.listPrefix({ ...stream, view: "kanban" });
      await client.invalidateQueries({ queryKey });
    } catch {
      // The user has been told.
    }
    setMoves((all) => {
      // The card may have been moved again meanwhile.
      if (all.get(threadId) !== move) return all;
      return new Map([...all].filter(([id]) => id !== threadId));
    });
  });
  return { moves, moveThread };
}
