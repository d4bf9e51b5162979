import { expect, test } from "vitest";
import { mergeList } from "./mergeList";

test.each([
  ["nothing was changed here", "abc", "abc", "acd", "acd"],
  ["both add", "ab", "abx", "aby", "abyx"],
  ["what was added at the beginning stays there", "ab", "xab", "aby", "xaby"],
  ["both take out", "abcd", "abd", "acd", "ad"],
  ["what another has deleted stays so", "abc", "abcx", "ac", "acx"],
  ["moved here", "abc", "cab", "abcd", "cabd"],
  ["moved there", "abc", "abcx", "cab", "cabx"],
  ["both add the same", "a", "ab", "ab", "ab"],
  ["emptied here", "ab", "", "abc", "c"],
])("%s", (_, before, mine, newest, merged) => {
  expect(mergeList([...before], [...mine], [...newest], String).join("")).toBe(merged);
});

test("of an entry that both have changed, each keeps his fields", () => {
  const entry = (name: string, color: string) => [{ id: "1", name, color }];
  const merged = mergeList(
    entry("Новая", "red"),
    entry("Свежая", "red"),
    entry("Новая", "blue"),
    ({ id }) => id,
  );
  expect(merged).toEqual(entry("Свежая", "blue"));
});
