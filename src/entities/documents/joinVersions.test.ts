import { expect, test } from "vitest";
import { joinVersions } from "./joinVersions";

const save = (at: number, by: string, text: string) => ({ at, by, text });

test.each([
  [
    "one goes on from the other",
    save(10, "vera", "кот ест"),
    save(5000, "anna", "кот ест рыбу"),
    "кот ест рыбу",
  ],
  [
    "both save in the same moment",
    save(10, "vera", "кот ест"),
    save(200, "anna", "чёрный кот"),
    "чёрный кот ест",
  ],
  ["one takes out what he has read", save(10, "vera", "кот ест"), save(5000, "anna", "наш кот"), "наш кот"],
  ["one replaces his own word", save(10, "vera", "кот ест"), save(200, "vera", "кот спит"), "кот спит"],
  ["one types on", save(10, "vera", "кот ес"), save(200, "vera", "кот ест"), "кот ест"],
  [
    "one saves what was on its way for nine seconds",
    save(10, "vera", "кот ест рыбу и пьёт молоко"),
    save(9000, "anna", "чёрный кот"),
    "чёрный кот ест рыбу и пьёт молоко",
  ],
  [
    "one takes out a whole sentence that he has read",
    save(10, "vera", "кот ест рыбу и пьёт молоко"),
    save(5000, "anna", "кот"),
    "кот",
  ],
])("%s", (_, first, second, joined) => {
  expect(joinVersions([save(0, "anna", "кот"), first, second])).toBe(joined);
});

test.each([
  ["words in a list", "\n* ", "мёд", "сыр"],
  ["words in a list with numbers", "\n2. ", "мёд", "сыр"],
  ["words in a list with boxes", "\n* [ ] ", "мёд", "сыр"],
  ["emoji in a list", "\n* ", "🍯", "🧀"],
  ["paragraphs", "\n\n", "мёд", "сыр"],
])("%s that two add in the same moment both stay", (_, gap, honey, cheese) => {
  const versions = [save(0, "sofya", "хлеб"), save(10, "vera", `хлеб${gap}${cheese}`)];
  const joined = joinVersions([...versions, save(200, "anna", `хлеб${gap}${honey}`)]);
  expect(joined.split(gap).sort()).toEqual(["хлеб", honey, cheese].sort());
});

test("a box that one has ticked stays so when another, who hasn't read it, ticks his own", () => {
  const list = (...boxes: string[]) =>
    boxes.map((box, at) => `* [${box}] ${["мука", "сахар"][at]}`).join("\n");
  const versions = [save(0, "sofya", list(" ", " ")), save(10, "vera", list("x", " "))];
  expect(joinVersions([...versions, save(200, "anna", list(" ", "x"))])).toBe(list("x", "x"));
});

test("a paragraph that one has divided stays so when another, who hasn't read it, writes in it", () => {
  const versions = [save(0, "sofya", "кот ест"), save(10, "vera", "кот\n\nест")];
  expect(joinVersions([...versions, save(200, "anna", "кот ест рыбу")])).toBe("кот\n\nест рыбу");
});

test("a new paragraph that another reads and joins with the one before stands once", () => {
  const versions = [
    save(0, "sofya", "кот ест\n\nконец"),
    save(10, "vera", "кот ест\n\nпёс спит дома весь день\n\nконец"),
  ];
  const joined = "кот ест пёс спит дома весь день\n\nконец";
  expect(joinVersions([...versions, save(5000, "anna", joined)])).toBe(joined);
});

test("whoever has what another wrote later has read the line before it, and has replaced it", () => {
  const versions = [
    save(0, "sofya", "конец"),
    save(10, "vera", "кот ест рыбу и пьёт молоко\n\nконец"),
    save(3000, "vera", "кот ест рыбу и пьёт молоко\n\nконец недели"),
  ];
  const rewritten = "пёс спит\n\nконец недели";
  expect(joinVersions([...versions, save(5000, "anna", rewritten)])).toBe(rewritten);
});
