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
