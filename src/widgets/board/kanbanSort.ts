import { useEffect, useState } from "react";
import type { StreamKey } from "@/entities/streams/cache";
import { readLocalJson, writeLocalJson } from "@/shared/lib/storage/localStore";
import { asRecord } from "@/shared/lib/wire/fields";

const SORT_FIELDS = ["title", "deadline", "kanban_status_position", "created_date", "updated_date"] as const;
export type KanbanSortField = (typeof SORT_FIELDS)[number];

export interface BoardSortState {
  /** Null for the order in which the cards were put. */
  field: KanbanSortField | null;
  type: "ASC" | "DESC";
}

const VERSION = 1;

/** How the viewer sorts the board of a stream; every board keeps its own way. */
export function useKanbanSort({ teamId, streamId }: StreamKey) {
  const key = `kanban-sort:${teamId}:${streamId}`;
  const [sort, setSort] = useState(() => readKanbanSort(key));
  useEffect(() => {
    if (!writeLocalJson(key, { v: VERSION, ...sort })) {
      console.warn("Не удалось сохранить сортировку канбана");
    }
  }, [key, sort]);
  return [sort, setSort] as const;
}

function readKanbanSort(key: string): BoardSortState {
  const stored = asRecord(readLocalJson(key));
  if (stored?.v !== VERSION) return { field: null, type: "DESC" };
  return {
    field: SORT_FIELDS.find((field) => field === stored.field) ?? null,
    type: stored.type === "ASC" ? "ASC" : "DESC",
  };
}
