/*
 * Folds lists of events through `nextLoading`, starting from `FIRST_LOADING`, and compares the
 * state they end in.
 */
import { expect, test } from "vitest";
import { FIRST_LOADING, type Loading, nextLoading } from "./loading";

type Events = Parameters<typeof nextLoading>[1][];

// In the last row "reload" allows another automatic try: 1 by change, 2 by reload, 3 by change.
test.each<[Events, Loading["is"], number]>([
  [["load"], "ready", 0],
  [["load", "timeout", "change"], "ready", 0],
  [["timeout"], "failed", 0],
  [["timeout", "change"], "loading", 1],
  [["timeout", "change", "timeout", "change"], "failed", 1],
  [["timeout", "change", "timeout", "reload", "timeout", "change"], "loading", 3],
])("after %j an app is %s, begun anew %i times", (events, is, count) => {
  expect(events.reduce(nextLoading, FIRST_LOADING)).toMatchObject({ is, count });
});
