// @vitest-environment jsdom
import { expect, test } from "vitest";
import { readConversation } from "@/entities/conversations/rows";
import { normalizeThreadsAnswer } from "@/entities/streams/threadRows";
import { buildKanbanColumns, nextPositionIn, splitVisibleTags } from "./kanbanColumns";

/**
 * Goes through the normalizer, as the board works with its result: the number 7 becomes the id "7"
 * by which columns and moves are matched. Only status 7 has a count from the service, and chat 4
 * has neither status nor position.
 */
const { data: list } = normalizeThreadsAnswer({
  data: {
    threads: [
      { id: 1, title: "Первый", status: { id: 7 }, kanban_status_position: 7 },
      { id: 2, title: "Второй", status: { id: 7 }, kanban_status_position: 3 },
      { id: 3, title: "Третий", status: { id: 8 }, kanban_status_position: 1 },
      { id: 4, title: "Ничей", status: null },
    ],
    statuses: [{ id: 7, threads_count: 30 }],
    total_count: 33,
  },
});
const status = (id: string, name: string) => ({ id, name, color: "", position: 0, enabled: true });

const boardOf = (options: Partial<Parameters<typeof buildKanbanColumns>[0]> = {}) =>
  buildKanbanColumns({
    statuses: [status("7", "Новые"), status("8", "Готово")],
    list,
    hasMore: false,
    pinned: [],
    moves: new Map(),
    hasNoStatusColumn: true,
    isSorted: false,
    stream: undefined,
    rowOf: readConversation,
    ...options,
  });
/**
 * One line for each column, as in "Новые 2: 2,1": name, count, then the ids joined by commas. An
 * empty column keeps the space after its colon.
 */
const shown = (columns: ReturnType<typeof boardOf>) =>
  columns.map(({ name, count, cards }) => `${name} ${count}: ${cards.map(({ id }) => id)}`);

// Positions 3 and 7 put chat 2 before chat 1, unless the service sorts. With more to load, the
// count is the larger of 30 and the 2 loaded. Dropped at 8, chat 3 comes after 7. Pinned chat 9
// brings its thread along, 3 is found in the list and stays in its own column too, and 10 has
// neither, so it is left out.
test.each<[string, Parameters<typeof boardOf>[0], string[]]>([
  ["as they were put", {}, ["Новые 2: 2,1", "Готово 1: 3", "Без статуса 1: 4"]],
  ["as the service sorted them", { isSorted: true }, ["Новые 2: 1,2", "Готово 1: 3", "Без статуса 1: 4"]],
  [
    "with the number of those that are not loaded",
    { hasMore: true, hasNoStatusColumn: false },
    ["Новые 30: 2,1", "Готово 1: 3"],
  ],
  [
    "where one was dropped a moment ago",
    { moves: new Map([["3", { columnId: "7", position: 8 }]]) },
    ["Новые 3: 2,1,3", "Готово 0: ", "Без статуса 1: 4"],
  ],
  [
    "the pinned ones first, also those that are not loaded",
    {
      pinned: [
        { id: "9", title: "Давний", thread: { ...list.threads[0], id: "9" } as (typeof list.threads)[0] },
        { id: "3", title: "Третий" },
        { id: "10", title: "Ещё неизвестный" },
      ],
    },
    ["Закреплённые 2: 9,3", "Новые 2: 2,1", "Готово 1: 3", "Без статуса 1: 4"],
  ],
])("the cards stand %s", (_, options, expected) => {
  expect(shown(boardOf(options))).toEqual(expected);
});

test("a dropped card goes to the end of its column", () => {
  // The highest position in the first column is 7, which gives 8. The two others are empty and
  // begin at 1.
  const ends = boardOf({ list: { ...list, threads: list.threads.slice(0, 2) } }).map(nextPositionIn);
  expect(ends).toEqual([8, 1, 1]);
});

// Ten and ten characters fit into 24, a third ten makes 30. The tag of 40 shows because it is
// first, and of four short ones the limit of three holds back the last.
test.each([
  [["a".repeat(10), "b".repeat(10), "c".repeat(10)], 2],
  [["a".repeat(40), "b"], 1],
  [["a", "b", "c", "d"], 3],
  [[], 0],
])("a card has room for some of its tags: %o", (tags, count) => {
  expect(splitVisibleTags(tags)).toEqual({ visible: tags.slice(0, count), hidden: tags.slice(count) });
});
