// @vitest-environment jsdom
import { expect, test } from "vitest";
import { splitEmojiSegments } from "@/features/emoji/emojiSegments";
import { WEB_HOSTS } from "@/shared/config/deployment";
import { parseInternalLink } from "./internalLinks";
import { jumboEmojiCount } from "./jumboEmoji";
import { trimLongText } from "./longText";

const words = "слово ".repeat(80);

test.each([
  ["short text stays", "раз\n\n\n\nдва  ", "раз\n\nдва"],
  ["15 lines are shown", "a\n".repeat(20), Array(15).fill("a").join("\n")],
  ["an answer shows below its quotation", `${"> a\n".repeat(20)}\r\nДа`, `${"> a\n".repeat(15)}\nДа`],
  [
    "a long answer isn't continued with its end",
    `> a\n\n${"b\n".repeat(20)}\nc`,
    `> a\n\n${"b\n".repeat(15)}`.trim(),
  ],
  ["a task keeps its number", `${"> - [ ] a\n".repeat(20)}\n- [ ] b`, "> - [ ] a\n".repeat(15).trim()],
  ["whole words are kept", "слово ".repeat(100), "слово ".repeat(83).trim()],
  ["bold text isn't left open", `${words}**важное слово и ещё много`, words.trim()],
  ["a link isn't left open", `${words}[ссылка](https://a.example/a b c d e f)`, words.trim()],
  ["a mention isn't left open", `${"я".repeat(484)} @[user:${"5".repeat(30)}]\nдва`, "я".repeat(484)],
  ["not only the greeting shows", `Привет!\n${words}${words}`, `Привет!\n${"слово ".repeat(82).trim()}`],
  [
    "code shows more than its marks",
    `Лог:\n\`\`\`\n${words}${words}\n\`\`\``,
    `Лог:\n\`\`\`\n${"слово ".repeat(81).trim()}`,
  ],
  ["half an emoji isn't shown", `я${"👍".repeat(300)}`, `я${"👍".repeat(249)}`],
])("%s in a folded message", (_, text, shown) => {
  expect(trimLongText(text).trimmed).toBe(shown);
});

test.each([
  ["👍", 1],
  [" 👨‍👩‍👧 🇷🇺\n1️⃣ ", 3],
  ["👍🏽❤️", 2],
  ["👍👍👍👍", 0],
  ["👍 да", 0],
  ["5", 0],
  ["", 0],
])("%j holds %i large emoji", (text, count) => {
  expect(jumboEmojiCount(text)).toBe(count);
});

test("only emoji that the system lacks are taken out of a text", () => {
  const segments = splitEmojiSegments("да 👍🏽 и ❤️", (emoji) => emoji !== "👍🏽");
  expect(segments.map(({ type, value }) => `${type}:${value}`)).toEqual([
    "text:да ",
    "emoji:👍🏽",
    "text: и ❤️",
  ]);
});

const home = `https://${WEB_HOSTS.main}`;

test.each([
  [
    `${home}/teams/7/chats/42?a=1#b`,
    { kind: "thread", id: "7", threadId: "42", path: "/teams/7/chats/42?a=1#b" },
  ],
  [`${home}/streams/7`, { kind: "stream", id: "7" }],
  [
    `${home}/team/2/7/42`,
    { kind: "thread", id: "7", threadId: "42", teamId: "2", path: "/teams/7/chats/42" },
  ],
  [`${home}/teams/%E0%A4%A`, { kind: "stream", id: null }],
  [`${home}/chats/%E0%A4%A`, { kind: "other", id: null }],
  [`${home}/teams/new`, { kind: "other" }],
  [`${home}/u/a%20b`, { kind: "person", id: "a b" }],
  [`${location.origin}/chats/5`, { kind: "chat", id: "5" }],
  [
    `https://${WEB_HOSTS.uz}/apps/installed/7F0C9A52-6c1b-4b41-9f6e-0d5f7a3c2b11/board?token=1&tab=2`,
    { kind: "other", path: "/apps/installed/7f0c9a52-6c1b-4b41-9f6e-0d5f7a3c2b11/board?tab=2" },
  ],
  [`${home}/settings`, null],
  [`http://${WEB_HOSTS.main}/chats/5`, null],
  [`https://me:pass@${WEB_HOSTS.main}/chats/5`, null],
  [`https://${WEB_HOSTS.main}.evil.example/chats/5`, null],
  [`${home}//chats/5`, null],
  ["/chats/5", null],
])("%s leads to %o", (href, link) => {
  const found = parseInternalLink(href);
  if (link) expect(found).toMatchObject(link);
  else expect(found).toBeNull();
});
