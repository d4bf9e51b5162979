import { expect, test } from "vitest";
import { mergeFields, mergeList } from "./mergeList";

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

test("lists within a record are merged too, of records and of ids", () => {
  const field = (name: string, users: string[], ...options: string[]) => ({
    name,
    users,
    values: options.map((id) => ({ id })),
  });
  const merged = mergeFields(
    field("Вес", ["1"], "a", "b"),
    field("Вес", ["1", "2"], "a", "b", "mine"),
    field("Масса", ["1", "3"], "b"),
  );
  expect(merged).toEqual(field("Масса", ["1", "3", "2"], "b", "mine"));
});
