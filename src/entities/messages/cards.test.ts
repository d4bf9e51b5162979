import { describe, expect, test } from "vitest";
import { fuzzRecord } from "@/shared/lib/wire/fuzzRecord";
import { getCachedMessageCard, parseCardBlock, parseMessageCard } from "./cards";

const text = { t: "text", text: "Привет" };
const payload = (fields: object) => JSON.stringify({ v: 1, blocks: [text], ...fields });
const SEVENTEEN_HUNDRED_MILLION = 1_700_000_000;
const options = [{ value: "a", title: "А" }, { value: "b", title: "Б" }, { value: "c" }];

describe("a card", () => {
  test("is read with what surrounds it", () => {
    const message = `Опрос\n\`\`\`qlo-card\n\uFEFF${payload({ v: "1", app: { name: "Бот" }, rev: "3", state: "user" })}\n\`\`\``;
    expect(getCachedMessageCard(message)).toEqual({
      visibleText: "Опрос",
      card: {
        v: 1,
        app: { name: "Бот" },
        blocks: [text],
        rev: 3,
        personal: true,
        hasUnsupportedBlocks: false,
      },
    });
  });

  test.each([
    payload({ v: 2 }),
    payload({ v: "one" }),
    payload({ v: undefined }),
    payload({ blocks: {} }),
    payload({ blocks: [{ t: "text" }, { t: "hologram" }, 5] }),
    "[]",
    "{",
  ])("is no card: %s", (broken) => {
    expect(parseMessageCard(broken)).toBeNull();
  });

  test("may have 8192 bytes, however few letters these are", () => {
    const room = 8192 - payload({ pad: "" }).length - "Привет".length;
    expect(parseMessageCard(payload({ pad: "x".repeat(room) }))).not.toBeNull();
    expect(parseMessageCard(payload({ pad: "x".repeat(room + 1) }))).toBeNull();
    expect(parseMessageCard(payload({ pad: "я".repeat(room / 2 + 1) }))).toBeNull();
  });

  test("shows 24 blocks and says when a newer client would show more", () => {
    const blocks = [{ t: "text" }, ...Array(30).fill(text)];
    const read = (list: object[]) => parseMessageCard(payload({ blocks: list }));
    expect(read([...blocks, { t: "hologram" }])).toMatchObject({ hasUnsupportedBlocks: false });
    expect(read([{ t: "hologram" }, ...blocks])).toMatchObject({ hasUnsupportedBlocks: true });
    expect(read(blocks)?.blocks).toHaveLength(24);
  });
});

test.each([
  [
    { t: "header", text: 5, icon: "sword" },
    { t: "header", text: "5" },
  ],
  [
    { t: "text", text: "x".repeat(600) },
    { t: "text", text: "x".repeat(500) },
  ],
  [
    { t: "code", text: "a", lang: "c++" },
    { t: "code", text: "a", lang: "c++" },
  ],
  [
    { t: "kv", rows: [[1, 2, 3], ["один"], 4] },
    { t: "kv", rows: [{ key: "1", value: "2" }] },
  ],
  [
    { t: "table", cols: ["a", "b", null], rows: [[1, 2, 3], [null], 5] },
    {
      t: "table",
      cols: ["a", "b"],
      rows: [
        ["1", "2"],
        ["", ""],
      ],
    },
  ],
  [{ t: "table", cols: [], rows: [[1]] }, null],
  [
    { t: "list", items: [{ title: "" }, { title: "А", selected: 0 }] },
    { t: "list", items: [{ title: "А" }] },
  ],
  [
    { t: "progress", value: "1.5" },
    { t: "progress", value: 1 },
  ],
  [
    { t: "chart", values: [1, "x", 2], labels: ["a", null, "c"] },
    { t: "chart", values: [1, 2], kind: "bars", labels: ["a", ""] },
  ],
  [{ t: "chart", values: [1] }, null],
  [
    { t: "rating", value: 7 },
    { t: "rating", value: 5, max: 5 },
  ],
  [
    { t: "rating", value: -1, max: 2 },
    { t: "rating", value: 0, max: 3 },
  ],
  [
    { t: "timer", until: 5, since: 6 },
    { t: "timer", untilMs: 5000 },
  ],
  [{ t: "timer", until: 0 }, null],
  [
    { t: "image", att: "a.png", aspect: 10 },
    { t: "image", att: "a.png", aspect: 3 },
  ],
  [
    { t: "anim", ref: "@dice", trigger: "often" },
    { t: "anim", ref: "@dice", trigger: "new" },
  ],
  [{ t: "anim", ref: "@ghost" }, null],
  [
    { t: "select", id: "s", options },
    { t: "select", id: "s", options: options.slice(0, 2) },
  ],
  [{ t: "choice", options }, null],
  [
    { t: "checklist", id: "c", options, values: "b,a,b,z" },
    { t: "checklist", id: "c", options: options.slice(0, 2), values: ["b", "a"] },
  ],
  [
    { t: "slider", id: "s", step: 0, value: 120 },
    { t: "slider", id: "s", min: 0, max: 100, step: 1, value: 100 },
  ],
  [{ t: "stepper", id: "s", min: 10 }, null],
  [
    {
      t: "date",
      id: "d",
      value: SEVENTEEN_HUNDRED_MILLION,
      min: SEVENTEEN_HUNDRED_MILLION * 1000,
      time: "1",
    },
    {
      t: "date",
      id: "d",
      valueMs: SEVENTEEN_HUNDRED_MILLION * 1000,
      minMs: SEVENTEEN_HUNDRED_MILLION * 1000,
      time: true,
    },
  ],
  [
    { t: "toggle", id: "t", title: "Да" },
    { t: "toggle", id: "t", title: "Да", value: false },
  ],
  [
    { t: "poll", items: [{ title: "А" }, { title: "Б", value: 2 }] },
    { t: "poll", items: [{ title: "Б", value: 1 }] },
  ],
  [
    {
      t: "actions",
      items: [
        { title: "Никуда" },
        { title: "Открыто", url: "http://a.b" },
        { title: "Двояко", open: "/a", id: "x" },
        { title: "Экран", open: "/a?b=1" },
        { title: "Ответ", id: "yes", style: "primary", submit: 0 },
        { title: "Ссылка", url: "https://a.b" },
      ],
    },
    {
      t: "actions",
      items: [
        { title: "Экран", style: "plain", open: { path: "/a", query: "b=1", hash: "" } },
        { title: "Ответ", style: "primary", id: "yes", submit: false },
        { title: "Ссылка", style: "plain", url: "https://a.b/" },
      ],
    },
  ],
  [{ t: "constructor" }, "unsupported"],
])("the block %j", (wire, block) => {
  expect(parseCardBlock(wire)).toEqual(block);
});

test("no broken card breaks the client", () => {
  const blocks = [
    { t: "table", cols: ["a"], rows: [["1"]] },
    { t: "chart", values: [1, 2], labels: ["a"] },
    { t: "checklist", id: "c", options, values: ["a"] },
    { t: "timer", until: 5 },
    {
      t: "actions",
      items: [
        { title: "А", open: "/a" },
        { title: "Б", url: "https://a.b" },
      ],
    },
  ];
  fuzzRecord({ v: 1, app: { name: "Бот" }, rev: 1, blocks }, (card) =>
    parseMessageCard(JSON.stringify(card) ?? ""),
  );
});
