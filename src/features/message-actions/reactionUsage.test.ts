// @vitest-environment jsdom

import { expect, test } from "vitest";
import { useViewerStore } from "@/entities/users/viewerStore";
import type { PersonId } from "@/shared/lib/wire/ids";
import { rankQuickReactions, recordReactionUsage } from "./reactionUsage";

test("the reactions offered first are those that one uses, then the usual ones", () => {
  expect(rankQuickReactions(new Map())).toEqual(["👍", "❤️", "😂", "🔥", "👌", "🎉"]);
  const used = new Map([
    ["👎", 1],
    ["🚀", 3],
    ["🐛", 1],
  ]);
  expect(rankQuickReactions(used)).toEqual(["🚀", "👎", "🐛", "👍", "❤️", "😂"]);
});

test("what one uses is kept for oneself alone", () => {
  const signIn = (id: string) =>
    useViewerStore.setState({ viewer: { uuid: id as PersonId, name: "Вера", authMethods: [] } });
  signIn("one");
  recordReactionUsage("🚀");
  recordReactionUsage("🚀");
  signIn("other");
  recordReactionUsage("🔥");
  const stored = ["one", "other"].map((id) => localStorage.getItem(`qlo.reaction-usage.v1.${id}`));
  expect(stored).toEqual(['{"🚀":2}', '{"🔥":1}']);
  useViewerStore.getState().reset();
});
