/*
 * Checks the sorting of the table: what clicks on the column heads do, what the service is then
 * asked for, and in which order the rows stand. The state has two parts: `stored` holds a sort by
 * field, and `responsible` a direction for sorting by people, which is laid over it. The chats
 * come from the normalizer, and each order is checked without pinned chats and with them.
 */
import { expect, test } from "vitest";
import { normalizeThreadsAnswer } from "@/entities/streams/threadRows";
import type { BoardSortState } from "./kanbanSort";
import {
  applyTableSortClick,
  type ColumnSort,
  orderTableThreads,
  type TableSortState,
  tableServiceSort,
  tableSortIndicator,
} from "./tableSort";

const sortOf = (field: BoardSortState["field"], type: BoardSortState["type"] = "DESC"): TableSortState => ({
  stored: { field, type },
  responsible: null,
});

const asked = (sort: TableSortState) => {
  const { field, type } = tableServiceSort(sort);
  return `${field} ${type}`;
};

test("the head of a column sorts up, then down, then no more", () => {
  let sort = sortOf(null);
  // Clicks three times and notes after each the direction shown and the sort asked for. `sort`
  // outlives the call, so each click starts from the state that the one before left.
  const clicks = (by: ColumnSort) =>
    [1, 2, 3].map(() => {
      sort = applyTableSortClick(sort, by);
      return [tableSortIndicator(sort)?.direction, asked(sort)];
    });
  // Asked for when no field is chosen, and also while the rows are sorted by people.
  const byNews = "last_message_date DESC";
  expect(clicks("title")).toEqual([
    ["asc", "title ASC"],
    ["desc", "title DESC"],
    [undefined, byNews],
  ]);
  // The third click takes away only the sort by people, so the deadline sort stored beneath it
  // shows again.
  sort = sortOf("deadline", "DESC");
  // The service can't sort by people.
  expect(clicks("responsible")).toEqual([
    ["asc", byNews],
    ["desc", byNews],
    ["desc", "deadline DESC"],
  ]);
});

test("a column that the rows are not sorted by begins anew", () => {
  // The deadline is still stored as DESC here. If the click went on from there it would end the
  // sort; it has to begin with ASC instead.
  const byPeople = applyTableSortClick(sortOf("deadline", "DESC"), "responsible");
  expect(asked(applyTableSortClick(byPeople, "deadline"))).toBe("deadline ASC");
});

const placed = (id: number, kanban_status_position: number) => ({ status: { id }, kanban_status_position });
/**
 * Status 8 stands before 7 and all positions are equal, so the expected order follows this array
 * and not the ids.
 */
const statuses = ["8", "7"].map((id) => ({ id, name: "", color: "", position: 0, enabled: true }));
const { threads } = normalizeThreadsAnswer({
  data: {
    threads: [
      { id: 1, responsible_user: { id: 1, name: "Борис" }, updated_date: 1000, ...placed(7, 2) },
      { id: 2, updated_date: 2000, ...placed(8, 1) },
      { id: 3, responsible_user: { id: 2, name: "Анна" }, updated_date: 3000 },
      { id: 4, responsible_user: { id: 1, name: "Борис" }, updated_date: 4000, ...placed(7, 9) },
    ],
  },
}).data;
/**
 * Not among `threads`, so it can reach the table only as a pinned chat.
 */
const older = normalizeThreadsAnswer({ data: { threads: [{ id: 9, title: "Давний" }] } }).data.threads[0];

// By status, chat 2 (status 8) comes before 1 and 4 (status 7, positions 2 and 9). Backwards this
// turns to 4, 1, 2, but chat 3 without a status stays last. By people, Анна comes before Борис,
// whose chats 1 and 4 keep their order in both directions.
test.each<[string, TableSortState, string[]]>([
  ["as the service sorted them", sortOf("title"), ["1", "2", "3", "4"]],
  ["by status", sortOf("kanban_status_position", "ASC"), ["2", "1", "4", "3"]],
  ["by status, backwards", sortOf("kanban_status_position"), ["4", "1", "2", "3"]],
  ["by their last news", sortOf(null), ["4", "3", "2", "1"]],
  ["by people", { ...sortOf("title"), responsible: "asc" }, ["3", "1", "4", "2"]],
  ["by people, backwards", { ...sortOf("title"), responsible: "desc" }, ["1", "4", "3", "2"]],
])("chats stand %s, those without the thing last, and below the pinned ones", (_, sort, ids) => {
  const shown = (pinned: Parameters<typeof orderTableThreads>[0]["pinned"]) =>
    orderTableThreads({ threads, pinned, statuses, sort }).map(({ id }) => id);
  expect(shown([])).toEqual(ids);
  // The first brings its thread along; the second has none and must be found among the loaded
  // ones.
  const pinned = [
    { id: "9", title: "", thread: older },
    { id: "2", title: "" },
  ];
  // Pinned chats keep their own order whatever the sort, and chat 2 is not repeated below: the
  // first case gives 9, 2, 1, 3, 4.
  expect(shown(pinned)).toEqual(["9", "2", ...ids.filter((id) => id !== "2")]);
});
