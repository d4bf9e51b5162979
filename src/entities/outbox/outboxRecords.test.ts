// @vitest-environment jsdom
import { expect, test, vi } from "vitest";
import { listThreadOutbox, removeOutboxRecord, upsertOutboxRecord } from "./outboxRecords";

const write = (text: string, createdAt = Date.now()) =>
  upsertOutboxRecord({
    clientId: text,
    teamId: "t",
    threadId: "a",
    text,
    hadAttachments: false,
    createdAt,
  });
const texts = () => listThreadOutbox("t", "a").map(({ text }) => text);

/** The second tab reads the storage as it was before the first one wrote; the writes of both arrive. */
function atOnce(first: () => void, second: () => void) {
  const copy = new Map(Object.entries(localStorage));
  first();
  const read = vi.spyOn(Storage.prototype, "getItem").mockImplementation((key) => copy.get(key) ?? null);
  second();
  read.mockRestore();
}

test("messages come back in the order in which they were written", () => {
  const now = Date.now();
  write("b", now);
  write("a", now - 1);
  write("c", now + 1);
  expect(texts()).toEqual(["a", "b", "c"]);
});

test.each([
  [
    "the last words of a closed tab outlive the take-over of its earlier ones",
    () => write("new"),
    () => write("a"),
    ["a", "b", "new"],
  ],
  [
    "a message outlives the sending of another tab's",
    () => write("new"),
    () => removeOutboxRecord("a"),
    ["b", "new"],
  ],
  [
    "what two tabs have sent at once does not come back",
    () => removeOutboxRecord("a"),
    () => removeOutboxRecord("b"),
    [],
  ],
])("%s", (_, first, second, left) => {
  write("a");
  write("b");
  atOnce(first, second);
  expect(texts().sort()).toEqual(left);
});
