import { expect, test } from "vitest";
import { mapDtoToThreadMessage, type ThreadMessage } from "@/entities/messages/records";
import { findDeleted } from "./findDeleted";

const START = 1_760_000_000_000;

/** Each is named after the minute in which it was written. */
const written = (minutes: readonly number[], status: ThreadMessage["status"] = "sent") =>
  minutes.map((minute) => ({
    ...mapDtoToThreadMessage({ id: `${minute}`, created_date: START + minute * 60_000 }, "5"),
    status,
  }));

test.each([
  ["between two that are there", [1, 2, 3], [1, 3], false, ["2"]],
  ["the last one", [1, 2, 3], [1, 2], false, ["3"]],
  ["the first ones, of a whole history", [1, 2, 3], [3], true, ["1", "2"]],
  ["all of them", [1, 2], [], true, ["1", "2"]],
  ["none, when older ones may stand on the next page", [1, 2, 3], [3, 4], false, []],
  ["none, when all are there", [2, 3], [1, 2, 3, 4], true, []],
] as const)("deleted is %s", (_, known, newest, isWhole, deleted) => {
  const found = findDeleted(written(known), written(newest), { isWhole });
  expect(found.map(({ id }) => id)).toEqual(deleted);
});

test.each(["pending", "failed"] as const)("a %s message isn't deleted", (status) => {
  expect(findDeleted(written([2], status), written([1, 3]), { isWhole: true })).toEqual([]);
});

test("of one second nobody knows which came first", () => {
  const [oldest] = written([1]);
  if (!oldest) throw new Error("It was written");
  const before = { ...oldest, id: "before", createdAt: oldest.createdAt + 300 };
  expect(findDeleted([before], [oldest], { isWhole: false })).toEqual([]);
});
