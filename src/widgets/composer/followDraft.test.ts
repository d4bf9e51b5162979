// @vitest-environment jsdom
import { expect, test } from "vitest";
import { followDraft } from "./followDraft";

test.each([
  ["", false, "", "из другого окна", "all"],
  ["Да", false, "Да", "", "all"],
  ["Да", true, "Да", "", "nothing"],
  ["Да", true, "Да", "там", "nothing"],
  ["Да", true, "Да", "Да, еду", "all"],
  ["", true, "", "там", "all"],
  ["Да", true, "Да", "Да", "rest"],
  ["@Ольга Ким", false, "@[user:3]", "@[user:3]", "rest"],
] as const)(
  "beside «%s» (typed: %s, stored as «%s») the draft «%s»: %s",
  (text, isTyped, known, next, taken) => {
    const draft = { text: known, updatedAt: 1 };
    expect(followDraft({ text, isTyped, draft }, { text: next }, false)).toBe(taken);
  },
);

test("what was typed here goes with the draft when another window has sent it", () => {
  const written = { text: "Да", isTyped: true, draft: { text: "Да", updatedAt: 1 } };
  expect(followDraft(written, { text: "" }, true)).toBe("all");
});

test.each([
  [undefined, "nothing"],
  [{ text: "Да", at: 1 }, "all"],
  [{ text: "Да", at: 1, isDropped: true as const }, "nothing"],
])("what another device has made of typed words is taken if it had them: %j, %s", (stored, taken) => {
  const written = {
    text: "Да",
    isTyped: true,
    draft: { text: "Да", updatedAt: 1, ...(stored && { stored }) },
  };
  expect(followDraft(written, { text: "Нет", isCopy: true }, false)).toBe(taken);
});
