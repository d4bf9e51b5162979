// @vitest-environment jsdom
import { expect, test } from "vitest";
import {
  applySkinTone,
  buildEmojiSearchIndex,
  loadEmojiRecords,
  searchEmoji,
  searchEmojiByBeginning,
} from "./catalogue";
import { readEmojiSkinTone, readRecentEmoji, recordRecentEmoji } from "./preferences";
import { singleEmojiOf } from "./singleEmoji";

test.each([
  ["its very name before others that begin with it", "heart", "❤️"],
  ["a name behind a colon", ":tada", "🎉"],
  ["a Russian name, in any case", "КОТ", "🙀"],
  ["a Russian word that belongs to it", "прощание", "👋"],
  ["a whole word before others that begin with it", "суп", "🍲"],
  ["a word with ё that its name writes with е", "ёлка", "🌲"],
])("an emoji is found by %s", async (_, query, emoji) => {
  const index = buildEmojiSearchIndex(await loadEmojiRecords());
  expect(searchEmoji(index, query)[0]?.unicode).toBe(emoji);
  expect(searchEmoji(index, "  ")).toEqual([]);
});

test.each([
  ["DD", undefined],
  ["finger", "🤞"],
  ["+1", "👍️"],
])("behind a colon %s offers %s", async (typed, emoji) => {
  const index = buildEmojiSearchIndex(await loadEmojiRecords());
  expect(searchEmojiByBeginning(index, typed, 8)[0]?.unicode).toBe(emoji);
});

test("a tone is given to those that have it", async () => {
  const records = await loadEmojiRecords();
  const toned = (emoji: string, tone: number) =>
    records.flatMap((record) => (record.unicode === emoji ? applySkinTone(record, tone) : []));
  expect([...toned("👋", 0), ...toned("👋", 3), ...toned("🎉", 3)]).toEqual(["👋", "👋🏽", "🎉"]);
});

test("the last 32 chosen emoji are remembered, the newest first and none twice", () => {
  const many = Array.from({ length: 33 }, (_, index) => String.fromCodePoint(0x1f400 + index));
  for (const emoji of [...many, "🐅"]) recordRecentEmoji(emoji);
  expect(readRecentEmoji()).toHaveLength(32);
  expect(readRecentEmoji().slice(0, 2)).toEqual(["🐅", "🐠"]);
  expect(readRecentEmoji().lastIndexOf("🐅")).toBe(0);
});

test.each(["{", "{}", '{"0":"👍"}', "[1,null]"])("broken stored values count as none: %s", (stored) => {
  localStorage.setItem("qlo:emoji-recents", stored);
  localStorage.setItem("qlo:emoji-skin-tone", stored);
  expect([readRecentEmoji(), readEmojiSkinTone()]).toEqual([[], 0]);
});

test.each([
  ["👍🏽", true],
  [" 👩‍👩‍👧‍👦 ", true],
  ["🇺🇿", true],
  ["👍👍", false],
  ["а👍", false],
  ["5", false],
])("%s is one emoji: %s", (text, isOne) => {
  expect(singleEmojiOf(text)).toBe(isOne ? text.trim() : null);
});
