import type { PinnedThread } from "@/entities/streams/pinned";
import type { StreamStatus } from "@/entities/streams/records";
import type { StreamThreadItem } from "@/entities/streams/threadRows";
import { lastActivityOf } from "@/widgets/lists/toThreadRow";
import type { BoardSortState, KanbanSortField } from "./kanbanSort";

export type SortDirection = "asc" | "desc";

export interface TableSortState {
  /** By the service, the same for the board. */
  stored: BoardSortState;
  /** Only here, and only until the page is left: the service can't sort by people. Wins over `stored`. */
  responsible: SortDirection | null;
}

export type ColumnSort = KanbanSortField | "responsible";

/** What the rows are sorted by, whether a column has it or not; null without a wish. */
export function tableSortIndicator({
  stored: { field, type },
  responsible,
}: TableSortState): { by: ColumnSort; direction: SortDirection } | null {
  if (responsible) return { by: "responsible", direction: responsible };
  return field && { by: field, direction: type === "ASC" ? "asc" : "desc" };
}

const NEXT = { none: "asc", asc: "desc", desc: null } as const;

/** After a click on the head of a column: up, down, then as if it had never been clicked. */
export function applyTableSortClick(sort: TableSortState, by: ColumnSort): TableSortState {
  const marked = tableSortIndicator(sort);
  const next = NEXT[marked?.by === by ? marked.direction : "none"];
  if (by === "responsible") return { ...sort, responsible: next };
  const stored: BoardSortState = next
    ? { field: by, type: next === "asc" ? "ASC" : "DESC" }
    : { field: null, type: sort.stored.type };
  return { stored, responsible: null };
}

/** What the service is asked for: without a wish, the chats with the newest messages first. */
export const tableServiceSort = ({ stored: { field, type }, responsible }: TableSortState) =>
  field && !responsible ? { field, type } : ({ field: "last_message_date", type: "DESC" } as const);

const byName = new Intl.Collator("ru").compare;

interface TableSources {
  threads: readonly StreamThreadItem[];
  pinned: readonly PinnedThread[];
  /** In the order of the board's columns. */
  statuses: readonly StreamStatus[];
  sort: TableSortState;
}

/** The pinned chats, then the others in their order. */
export function orderTableThreads({ threads, pinned, statuses, sort }: TableSources): StreamThreadItem[] {
  const pinnedIds = new Set(pinned.map(({ id }) => id));
  const loaded = new Map(threads.filter(({ id }) => pinnedIds.has(id)).map((thread) => [thread.id, thread]));
  // A pinned chat may stand on a page that isn't loaded yet.
  const top = pinned.flatMap(({ id, thread }) => loaded.get(id) ?? thread ?? []);
  const rest = threads.filter(({ id }) => !pinnedIds.has(id));
  if (sort.responsible) return [...top, ...sortRowsByResponsible(rest, sort.responsible)];
  if (sort.stored.field === "kanban_status_position") {
    return [...top, ...sortRowsByStatus(rest, statuses, sort.stored.type)];
  }
  // New messages reach the rows before the service sorts them again.
  if (!sort.stored.field) rest.sort((a, b) => (lastActivityOf(b) ?? 0) - (lastActivityOf(a) ?? 0));
  return [...top, ...rest];
}

/** Chats without a responsible person come last, whatever the direction. */
const sortRowsByResponsible = (threads: readonly StreamThreadItem[], direction: SortDirection) =>
  threads.toSorted(({ responsibleUser: a }, { responsibleUser: b }) => {
    if (!a?.name || !b?.name) return Number(!a?.name) - Number(!b?.name);
    return direction === "asc" ? byName(a.name, b.name) : byName(b.name, a.name);
  });

/** By the place of their status, then by their own in it. Chats without a status come last, whatever the direction. */
function sortRowsByStatus(
  threads: readonly StreamThreadItem[],
  statuses: readonly StreamStatus[],
  type: BoardSortState["type"],
): StreamThreadItem[] {
  const sign = type === "ASC" ? 1 : -1;
  const places = new Map(statuses.map(({ id }, place) => [id, place]));
  return threads.toSorted((a, b) => {
    const [left, right] = [a, b].map(({ status }) => places.get(status?.id ?? ""));
    if (left === undefined || right === undefined)
      return Number(left === undefined) - Number(right === undefined);
    return sign * (left - right || (a.kanbanStatusPosition ?? 0) - (b.kanbanStatusPosition ?? 0));
  });
}
