import { expect, test } from "vitest";
import { mapDtoToThreadMessage } from "@/entities/messages/records";
import { listVisibleMessages } from "./visibleMessages";

const author = { kind: "user", id: 1, name: "Анна" };
const message = (sequence: number, scope_stream_id: number | null) =>
  mapDtoToThreadMessage(
    {
      id: `m${sequence}`,
      sequence,
      type: "message",
      text: "Да",
      author,
      created_date: sequence,
      scope_stream_id,
    },
    "5",
  );

test("who has read a message for everybody has not read those for the team before it", () => {
  const cached = [message(1, 7), message(2, null), message(3, 7), message(4, null)];
  const read = (readOutboxMaxId: string) =>
    listVisibleMessages({
      cached,
      buffered: [],
      threadId: "5",
      windowTop: Infinity,
      viewerId: "1",
      readOutboxMaxId,
    })
      .filter(({ status }) => status === "read")
      .map(({ id }) => id);
  expect(read("m4")).toEqual(["m2", "m4"]);
  expect(read("m3")).toEqual(["m1", "m2", "m3"]);
});

test("a message whose answer was lost with its page is shown once", () => {
  const sent = { ...message(1, null), clientMarkerId: "c" };
  const unsent = { ...sent, id: "c", clientId: "c", clientMarkerId: null, status: "pending" as const };
  const shown = { cached: [sent], buffered: [unsent], threadId: "5", windowTop: Infinity, viewerId: null };
  expect(listVisibleMessages(shown)).toEqual([sent]);
});
