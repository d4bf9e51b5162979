import { beforeEach, expect, test } from "vitest";
import {
  applyChannelCallEvent,
  applyChannelCallSnapshot,
  forgetChannelCalls,
  parseChannelCallState,
  useChannelCallStore,
} from "./channelCalls";

const event = (thread_id: number | null, state: string) =>
  parseChannelCallState({ channel_id: 5, thread_id, state }) ?? expect.fail("no such event");
const told = (...events: [number | null, string][]) => {
  for (const [threadId, state] of events) applyChannelCallEvent(event(threadId, state));
  return useChannelCallStore.getState().byChannel["5"];
};

beforeEach(forgetChannelCalls);

test.each([
  [
    "active",
    [
      [1, "ringing"],
      [1, "active"],
      [1, "ringing"],
    ],
  ],
  [
    "ringing",
    [
      [1, "active"],
      [2, "ringing"],
      [1, "ended"],
    ],
  ],
  [
    undefined,
    [
      [1, "active"],
      [1, "ended"],
    ],
  ],
  [
    undefined,
    [
      [null, "active"],
      [3, "ended"],
    ],
  ],
  [
    "active",
    [
      [null, "active"],
      [null, "ringing"],
    ],
  ],
  [
    undefined,
    [
      [null, "active"],
      [null, "ended"],
    ],
  ],
] as [string | undefined, [number | null, string][]][])("a channel is %s after %j", (state, events) => {
  expect(told(...events)).toBe(state);
});

test("a snapshot takes the place of what was known, and the same news draws nothing again", () => {
  told([1, "active"]);
  const before = useChannelCallStore.getState();
  told([1, "ringing"]);
  applyChannelCallSnapshot([event(1, "active")]);
  expect(useChannelCallStore.getState()).toBe(before);
  applyChannelCallSnapshot([]);
  expect(useChannelCallStore.getState()).toEqual({ byChannel: {}, byThread: {} });
});
