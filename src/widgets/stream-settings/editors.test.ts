import { expect, test } from "vitest";
import { MARKDOWN_TOOLBAR_ACTIONS, markdownEdit } from "./markdownActions";
import { reorderVisibleFields } from "./reorderVisibleFields";

/** "[" and "]" stand around what is selected. */
test.each([
  ["Жирный", "ab[]c", "ab**[]**c"],
  ["Жирный", "a[b]c", "a**[b]**c"],
  ["Заголовок", "\nab\nc[d]", "\nab\n## cd[]"],
  ["Список", "[]\nab", "- []\nab"],
  ["Список", "a\nb[b\n\nc\n]d", "a\n- bb\n\n- c[]\nd"],
  ["Нум. список", "[a\nb\nc]", "1. a\n2. b\n3. c[]"],
  ["Разделитель", "a[b]c", "a\n---\n[]c"],
])("%s: %s", (label, before, after) => {
  const action = MARKDOWN_TOOLBAR_ACTIONS.find((other) => other.label === label);
  if (!action) throw new Error(label);
  const text = before.replace(/[[\]]/g, "");
  const { selection, ...edit } = markdownEdit(action, text, before.indexOf("["), before.indexOf("]") - 1);
  const edited = text.slice(0, edit.from) + edit.text + text.slice(edit.to);
  const [start, end] = selection;
  expect(`${edited.slice(0, start)}[${edited.slice(start, end)}]${edited.slice(end)}`).toBe(after);
});

test("a field that isn't shown keeps its place", () => {
  const [start, a, b, c] = ["start", "a", "b", "c"].map((id) => ({ id }));
  if (!start || !a || !b || !c) throw new Error();
  const move = (id: string, to: string) =>
    reorderVisibleFields([a, start, b, c], [a, b, c], id, to)?.map((field) => field.id);
  expect(move("c", "a")).toEqual(["c", "start", "a", "b"]);
  expect(move("a", "start")).toBeUndefined();
});
