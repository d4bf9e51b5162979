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
])("%s", (_, first, second, joined) => {
  expect(joinVersions([save(0, "anna", "кот"), first, second])).toBe(joined);
});
