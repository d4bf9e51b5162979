import { expect, test } from "vitest";
import { followCursor } from "./followCursor";

test.each([
  ["before it", "кот| ест", "наш кот| ест"],
  ["behind it", "кот| ест", "кот| ест рыбу"],
  ["on both sides", "раз\n\nдва| и\n\nтри", "нуль\n\nраз\n\nдва| и\n\nтри, четыре"],
  ["right there", "кот ест|", "кот ест| рыбу"],
  ["a break before it", "кот ест| рыбу", "кот\n\nест| рыбу утром"],
  ["a break right before it", "кот |ест рыбу", "кот\n\n|ест рыбу утром"],
  ["a break right behind it", "кот ест| рыбу", "кот ест|\n\nрыбу утром"],
  ["behind a break of one's own", "кот\n\n|ест", "кот спит\n\n|ест рыбу"],
  ["everything", "кот ес|т", "|"],
])("others change the text: %s", (_, before, after) => {
  const [from, to] = [before, after].map((text) => text.replace("|", ""));
  expect(followCursor(from ?? "", to ?? "", before.indexOf("|"))).toBe(after.indexOf("|"));
});
