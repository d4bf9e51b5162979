import { expect, test } from "vitest";
import { hasVisibleText } from "./hasVisibleText";
import { matchesSearchText } from "./matchesSearchText";
import { plainDigits } from "./plainDigits";
import { summarizeSentences } from "./sentences";
import { createTextValidator } from "./validators";

const isName = createTextValidator({ maxLength: 2, pattern: /^[а-я]+$/g, requiredMessage: "Как вас зовут?" });

test.each([
  ["   ", "Как вас зовут?"],
  [" а ", true],
  ["а", true],
  ["123", "Максимум 2 символа"],
  ["12", "Неверный формат"],
])("the name %j gives %s", (value, answer) => {
  expect(isName(value)).toBe(answer);
});

test("an optional text may be empty whatever its pattern", () => {
  expect(createTextValidator({ required: false, pattern: /\d/ })(" ")).toBe(true);
  expect(createTextValidator()("")).toBe("Поле не может быть пустым");
});

test.each([
  ["Раз. Два? Три! Четыре.", "Раз. Два? Три!…"],
  ["Раз. Два… Три", "Раз. Два… Три"],
  ["Версия 2.0 вышла", "Версия 2.0 вышла"],
  [`${"а".repeat(239)} ${"б".repeat(60)}`, `${"а".repeat(239)}…`],
  [`${"а".repeat(300)}.`, `${"а".repeat(300)}.`],
  ["", ""],
])("%s is summed up as %s", (text, summary) => {
  expect(summarizeSentences(text)).toBe(summary);
});

test("Arabic and Persian digits are digits", () => {
  expect(plainDigits("+\u0669\u0660 \u06f1\u06f9, 42")).toBe("+90 19, 42");
});

test("invisible signs are no text", () => {
  expect(hasVisibleText(" \u200b\u200d\u00ad\u200e\u2066\n")).toBe(false);
  expect(hasVisibleText("\u200ba\u200b")).toBe(true);
});

test.each<[string | undefined, string, boolean]>([
  ["ЁЖИК в тумане", "ёж", true],
  ["Артём", "артем", true],
  ["Артем", "Артём", true],
  ["Oʻgʻiloy", "o'g'", true],
  ["O’g’iloy", "oʻgʻ", true],
  ["Gʻulom", "gulom", false],
  ["İstanbul", "istan", true],
  [undefined, "ё", false],
  [undefined, "", true],
])("in %j a search for %j finds something: %j", (text, query, isFound) => {
  expect(matchesSearchText(text, query)).toBe(isFound);
});
