// @vitest-environment jsdom
import { expect, test } from "vitest";
import { unlistedMention } from "@/entities/messages/mentionIdentity";
import { matchesSearchText } from "@/shared/lib/text/matchesSearchText";
import type { FormatAction } from "./composerText";
import { applyFormatAction } from "./formatting";
import { createMentionedText } from "./mentionedText";
import { findPlainTextMentions, mentionAt } from "./mentionRanges";
import { detectActiveTrigger } from "./triggers";

/** "|" marks the caret, two of them a selection. */
function parse(marked: string) {
  const start = marked.indexOf("|");
  const end = marked.lastIndexOf("|");
  return {
    text: marked.replaceAll("|", ""),
    selection: { start, end: end === start ? start : end - 1 },
  };
}

function mark({ text, selection: { start, end } }: ReturnType<typeof parse>): string {
  const selected = end > start ? `${text.slice(start, end)}|` : "";
  return `${text.slice(0, start)}|${selected}${text.slice(end)}`;
}

test.each<[FormatAction, string, string]>([
  ["bold", "a |b| c", "a **|b|** c"],
  ["bold", "a| b |c", "a **|b|** c"],
  ["italic", "сло|во", "сло*|*во"],
  ["bold", "* **сло|**", "* **сло**|"],
  ["bold", "**|**", "|"],
  ["bold", "**а** |**б**", "**а** **|****б**"],
  ["bold", "***а|***", "***а**|*"],
  ["italic", "**а|**", "**а*|***"],
  ["inlineCode", "`а|` б", "`а`| б"],
  ["codeBlock", "|", "```\n|\n```"],
  ["link", "|слово|", "[слово](|https://|)"],
  ["link", "|", "[|ссылка|](https://)"],
  ["checklist", "a\nтекст|", "a\n- [ ] текст|"],
  ["checklist", "- [x] дело|", "- [ ] дело|"],
  ["checklist", "- [ ] дело|", "дело|"],
  ["orderedList", "3. д|ва", "1. д|ва"],
  ["bulletList", "1. |два", "* |два"],
  ["plain", "|1. **а** ~~б~~ `в` _г_|", "|а б в _г_|"],
  ["newline", "раз|два", "раз\n|два"],
  ["newline", "  2) раз|два", "  2) раз\n  3) |два"],
  ["newline", "- [x] раз|", "- [x] раз\n- [ ] |"],
  ["newline", "раз\n* |", "раз\n|"],
  ["newline", "1000. раз|", "1000. раз\n|"],
])("%s turns %j into %j", (action, before, after) => {
  expect(mark(applyFormatAction({ action, ...parse(before) }))).toBe(after);
});

test.each<[string, string | null, string?]>([
  ["@|", "mention", ""],
  ["Привет, @ан|", "mention", "ан"],
  ["почта@хост|", null],
  ["https://сайт/@ан|", null],
  ["https://сайт @ан|", "mention", "ан"],
  ["@анна |", null],
  ["[[план за март|", "document", "план за март"],
  ["[[план\nза март|", null],
  ["[[план @ан|", "mention", "ан"],
  ["/|", "slash", ""],
  ["(/ко|", "slash", "ко"],
  ["Ну да :/|", null],
  ["100 %/|", null],
  ["и/или|", null],
  ["//ко|", null],
  ["Д`Арк и @ко|", "mention", "ко"],
  ["`@ан|", null],
  ["```\n/|", null],
  ["\\`@ан|", "mention", "ан"],
  ["|@ан|", null],
])("%j asks for %s", (marked, kind, query) => {
  const { text, selection } = parse(marked);
  const trigger = detectActiveTrigger(text, selection, []);
  expect([trigger?.kind ?? null, trigger?.query]).toEqual([kind, query]);
});

test("a mention asks for no other in it or at its end, and leaves room for one before it", () => {
  const mentions = [mentionAt({ entityType: "user", id: "5", label: "Анна" }, 3)];
  const queryAt = (caret: number) =>
    detectActiveTrigger("@ол@Анна", { start: caret, end: caret }, mentions)?.query;
  expect([3, 4, 6, 8].map(queryAt)).toEqual(["ол", undefined, undefined, undefined]);
});

const NAMES: Record<string, string> = { 5: "Анна", 7: "План" };
const resolveMention: Parameters<ReturnType<typeof createMentionedText>["loadStored"]>[1] = (type, id) => {
  const label = NAMES[id];
  return label
    ? { entityType: type, id, label, isResolved: true, resolution: "thread" }
    : unlistedMention(type, id);
};

/** A field that shows what the text is, with the given part of it selected. */
function type(
  text: ReturnType<typeof createMentionedText>,
  change: (value: string) => string,
  caret?: number,
) {
  const field = document.createElement("textarea");
  field.value = change(text.store.getState().text);
  field.setSelectionRange(caret ?? field.value.length, caret ?? field.value.length);
  text.edit(field);
  return field;
}

test("what is sent names the mentioned, whatever was written around them", () => {
  const text = createMentionedText();
  const sent = () => text.serialize((id) => id === "9").wireText;
  text.loadStored("Спроси @[user:5]:\r\n[[document:7]] и @[ [[document:8]]", resolveMention);
  expect(text.store.getState().text).toBe("Спроси @Анна:\n[[План]] и @[ [[Документ]]");
  type(text, (value) => `Ира, ${value}`, 5);
  expect(sent()).toBe("Ира, Спроси @[user:5]:\n[[document:7]] и @[ [[document:8]]");

  text.format(
    "bold",
    type(text, (value) => value, 14),
  );
  type(text, (value) => value.replace("[[План]]", "[[Планы]]"), 5);
  expect(sent()).toBe("Ира, Спроси **@[user:5]**:\n[[Планы]] и @[ [[document:8]]");
});

test.each([
  ["@[user:5] @[user:7] глянь", "@План глянь", 0, "@[user:7] глянь"],
  ["@[user:5] @[user:5]", "@Анна", 0, "@[user:5]"],
  ["@[user:5], глянь", "@@Анна, глянь", 1, "@@[user:5], глянь"],
])("%j, changed to %j before %i, goes out as %j", (before, changed, caret, sent) => {
  const text = createMentionedText();
  text.loadStored(before, resolveMention);
  type(text, () => changed, caret);
  expect(text.serialize(() => false).wireText).toBe(sent);
});

test.each([
  ["- [ ] Стулья\n- [ ] Лампа\n- [ ] ", "- [ ] Стулья\n- [ ] Лампа"],
  ["1. Стулья\n2. ", "1. Стулья"],
  ["- [ ] ", ""],
  ["Сколько стульев?\n5. ", "Сколько стульев?\n5."],
])("the item of a list that was begun last and not written stays out: %j", (written, sent) => {
  const text = createMentionedText();
  type(text, () => written);
  expect(text.serialize(() => false).wireText).toBe(sent);
});

test("a chosen name takes the place of what was typed, and goes as a whole", () => {
  const text = createMentionedText();
  let field = type(text, () => "Да, @ан, и", 7);
  text.choose({ entityType: "user", id: "9", label: "Антон" }, field);
  expect(text.store.getState()).toMatchObject({ text: "Да, @Антон, и", selection: { start: 10, end: 10 } });
  expect(text.serialize((id) => id === "9").wireText).toBe("Да, @[agent:9], и");

  field = type(text, (value) => value, 10);
  expect(text.removeMention("Backspace", field)).toBe(true);
  expect(text.store.getState()).toMatchObject({ text: "Да, , и", mentions: [] });
  expect(
    text.removeMention(
      "Backspace",
      type(text, (value) => value, 4),
    ),
  ).toBe(false);
});

test("undo takes back a word or a change from code at a time, and redo brings its mention back", () => {
  const text = createMentionedText();
  const field = document.createElement("textarea");
  const sent = () => text.serialize(() => false).wireText;
  const walk = (direction: "undo" | "redo", steps: number) =>
    Array.from({ length: steps }, () => {
      text.stepInHistory(direction, field);
      return sent();
    });
  for (const letter of "да, @ан") type(text, (value) => value + letter);
  text.choose({ entityType: "user", id: "9", label: "Антон" });
  text.insertEmoji("🎉");
  text.format("bulletList");
  expect(walk("undo", 6)).toEqual(["да, @[user:9] 🎉", "да, @[user:9]", "да, @ан", "да,", "", ""]);
  expect(walk("redo", 3)).toEqual(["да,", "да, @ан", "да, @[user:9]"]);

  type(text, (value) => `${value}!`);
  expect(walk("redo", 1)).toEqual(["да, @[user:9] !"]);
  // What was sent doesn't come back.
  text.reset();
  expect(walk("undo", 1)).toEqual([""]);
});

test("two insertions in a row don't land in each other's place", () => {
  const text = createMentionedText();
  const field = type(text, () => "а б", 1);
  text.insertEmoji("🎉", field);
  text.insertEmoji("👋", field);
  expect(text.store.getState().text).toBe("а🎉👋 б");
});

const person = (id: string, name: string) => ({ entityType: "user" as const, id, name });
const PEOPLE = [
  { entityType: "all" as const, id: "all", name: "all" },
  person("1", "Борис"),
  person("2", "Борис Иванов"),
  person("3", "Олег"),
  person("4", "олег"),
  person("5", "Анна"),
  person("6", "Анна Ким"),
  person("7", "Анна Ким"),
  person("8", "Иван П."),
  person("9", "Семён"),
  person("10", "Семен"),
  person("11", "Артём Gʻulomov"),
];
const offerPeople = (query: string) =>
  PEOPLE.filter(({ id, name }) => id === "all" || matchesSearchText(name, query));

/** Key by key; "⎋" is Escape, "↶" takes back what was done last, "↷" does it again. */
function press(text: ReturnType<typeof createMentionedText>, keys: string) {
  for (const key of keys) {
    if (key === "⎋") text.refuse();
    else if (key === "↶" || key === "↷")
      text.stepInHistory(key === "↶" ? "undo" : "redo", type(text, String));
    else type(text, (value) => value + key);
  }
}

test.each([
  ["@Борис глянь", "@[user:1] глянь"],
  ["Глянь, @борис", "Глянь, @[user:1]"],
  ["(@Борис) и @Анна.", "(@[user:1]) и @[user:5]."],
  ["@Борис Иванов, глянь", "@[user:2], глянь"],
  ["@Борис Иванова видел?", "@[user:1] Иванова видел?"],
  ["@Иван П. глянь", "@[user:8] глянь"],
  ["@артем g'ulomov глянь", "@[user:11] глянь"],
  ["@Все, гляньте", "@[all], гляньте"],
  ["@all гляньте", "@[all] гляньте"],
  ["@всего 5 шт", "@всего 5 шт"],
  ["https://ya.ru @Анна глянь", "https://ya.ru @[user:5] глянь"],
  ["@Семен и @семён глянь", "@[user:10] и @[user:9] глянь"],
  // One of two can't be meant, nor somebody else whose name begins alike.
  ["@Олег глянь", "@Олег глянь"],
  ["@Анна Ким глянь", "@Анна Ким глянь"],
  ["@Бори глянь", "@Бори глянь"],
  ["@Борисыч глянь", "@Борисыч глянь"],
  ["@Анна-Мария глянь", "@Анна-Мария глянь"],
  ["почта@Борис да", "почта@Борис да"],
  ["`@Борис да`", "`@Борис да`"],
  ["@Борис⎋ глянь", "@Борис глянь"],
  ["@Бор⎋ис Иванов глянь", "@Борис Иванов глянь"],
  ["@Борис⎋", "@Борис"],
  ["@Борис⎋, @Анна да", "@Борис, @[user:5] да"],
  ["@Борис⎋, @Анна⎋ да", "@Борис, @Анна да"],
  ["@Борис глянь↶ да", "@[user:1]  да"],
  ["@Борис глянь↶↶↷↷", "@[user:1] глянь"],
])("%j, typed by hand, goes out as %j", (keys, sent) => {
  const text = createMentionedText(offerPeople);
  press(text, keys);
  text.endName();
  expect(text.serialize(() => false).wireText).toBe(sent);
});

test.each([
  ["Спроси у @Борис", "Спроси у @Борис|.", "Спроси у @Борис."],
  ["@Борис, глянь", "Нет, |@Борис, глянь", "Нет, @Борис, глянь"],
  ["@Борис и @[user:5]", "@Борис| и @Анна", "@Борис и @[user:5]"],
  ["@Бориз, глянь", "@Борис,| глянь", "@[user:1], глянь"],
  ["@Борис, глянь", "@Борис, глянь, @Борис|", "@Борис, глянь, @[user:1]"],
])("%j, corrected to %j, calls only who is named anew", (said, corrected, sent) => {
  const text = createMentionedText(offerPeople);
  text.loadCorrection(said, said, resolveMention);
  const { text: after, selection } = parse(corrected);
  const field = type(text, () => after, selection.start);
  // Going elsewhere ends the name, as sending does.
  for (const caret of [after.indexOf("@Борис") + 6, after.length]) {
    field.setSelectionRange(caret, caret);
    text.select(field);
  }
  text.endName();
  expect(text.serialize(() => false).wireText).toBe(sent);
});

test.each([
  ["Глянь", "@Борис, глянь", "@[user:1], глянь"],
  ["Глянь, @Борис", "Глянь, @Борис и @Анна", "Глянь, @Борис и @[user:5]"],
  ["Глянь, @Борис", "Нет, @Борис, не смотри", "Нет, @Борис, не смотри"],
])("%j, begun to be corrected to %j before a reload, calls only who is named anew", (said, begun, sent) => {
  const text = createMentionedText(offerPeople);
  text.loadCorrection(said, begun, resolveMention);
  text.endName();
  expect(text.serialize(() => false).wireText).toBe(sent);
});

test("who was chosen stays called, whatever is typed behind his name, and a name that one leaves is written", () => {
  const text = createMentionedText(offerPeople);
  const sent = () => text.serialize(() => false).wireText;
  press(text, "@Бор");
  text.choose({ entityType: "user", id: "1", label: "Борис" });
  press(text, "Иванов просил счёт, @Анна");
  const field = type(text, String);
  field.setSelectionRange(0, 0);
  text.select(field);
  type(text, (value) => `Да, ${value}`, 4);
  expect(sent()).toBe("Да, @[user:1] Иванов просил счёт, @[user:5]");
});

test("a name behind @ counts only when one person bears it and it ends there", () => {
  const people = [
    person("1", "Анна"),
    person("2", "Анна Ким"),
    person("3", "Анна Ли"),
    person("4", "анна ли"),
    person("5", "Семён"),
    person("6", "Семен"),
    person("7", "Gʻulom"),
    { entityType: "all" as const, id: "all", name: "all" },
  ];
  const text =
    "@анна ким, @Анна, @Аннами, @Анна Ли, а@Анна, www.ya.ru/@Анна @семен, @Семён, @G’ulom, @все, @All";
  const found = findPlainTextMentions(text, [], people);
  expect(found.map(({ id, label }) => [id, label])).toEqual([
    ["2", "анна ким"],
    ["1", "Анна"],
    ["6", "семен"],
    ["5", "Семён"],
    ["7", "G’ulom"],
    ["all", "все"],
    ["all", "All"],
  ]);
  expect(found.every(({ label, start, end }) => text.slice(start, end) === `@${label}`)).toBe(true);
});
