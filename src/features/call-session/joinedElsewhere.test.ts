import { beforeEach, expect, test } from "vitest";
import { applyCallSnapshot, noteCallsListed, startCall } from "@/entities/calls/changes";
import { useCallStore } from "@/entities/calls/store";
import { useViewerStore } from "@/entities/users/viewerStore";
import type { PersonId } from "@/shared/lib/wire/ids";
import { hasJoinedElsewhere } from "./joinedElsewhere";

const KIRA = { id: "user:kira", name: "Кира" };
const ANNA = { id: "user:anna", name: "Анна" };
const HERE = { teamId: "1", threadId: "7" };
const OTHER = { teamId: "1", threadId: "8", domain: "team" } as const;

const list = (...participants: (typeof KIRA)[]) =>
  applyCallSnapshot({
    isInScope: () => true,
    domain: "team",
    states: participants.length > 0 ? [{ ...OTHER, callId: "b", participants }] : [],
  });

beforeEach(() => {
  useViewerStore.setState({ viewer: { uuid: "anna" as PersonId, name: "Анна", authMethods: [] } });
  useCallStore.setState(useCallStore.getInitialState());
  startCall({ ...HERE, domain: "team", participants: [ANNA] });
});

test.each([
  ["answers it elsewhere", () => list(KIRA), () => list(KIRA, ANNA), true],
  ["begins it elsewhere", () => noteCallsListed("1"), () => list(ANNA), true],
  ["was in it before this window listened", () => {}, () => list(KIRA, ANNA), false],
  ["sees others come there", () => list(KIRA), () => list(KIRA, { id: "user:ilya", name: "Илья" }), false],
  ["sees others come where he is already", () => list(ANNA), () => list(ANNA, KIRA), false],
  ["sees it end", () => list(KIRA, ANNA), () => list(), false],
])("another call takes the user out of this one only when he joins it: he %s", (_, before, news, isIt) => {
  before();
  const known = useCallStore.getState();
  news();
  expect(hasJoinedElsewhere(HERE, useCallStore.getState(), known)).toBe(isIt);
});
