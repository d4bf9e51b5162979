import { act } from "react";
import { createMemoryRouter, MemoryRouter, RouterProvider } from "react-router";
import { beforeEach, expect, test, vi } from "vitest";
import { parseMessageCard } from "@/entities/messages/cards";
import type { ThreadMessage } from "@/entities/messages/records";
import { sampleMessage } from "@/features/sample-conversation/sampleMessages";
import { SampleThread } from "@/features/sample-conversation/sampleThread";
import { appToast } from "@/shared/lib/toast";
import { parseJson } from "@/shared/lib/wire/parseJson";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { resampleValues } from "./animatedValues";
import { buildCardAnswerFields, dateFieldValue, enteredUpon, readDateField, stepRange } from "./cardFields";
import { type CardAnswerResult, type CardHost, CardHostProvider } from "./cardHost";
import { findMessageCards, MessageCard } from "./MessageCard";
import { QloCardView } from "./QloCardView";

const BOT = { type: "digital_message", authorName: "Опросы", authorDigitalUserId: "b" };
const PERSON = { authorName: "Кира" };
const place = { teamId: "t", threadId: "c" };

const POLL = {
  t: "poll",
  items: [
    { id: "yes", title: "Да", value: 0.5 },
    { id: "no", title: "Нет", value: 0.5 },
  ],
};
const ORDER = [
  { t: "input", id: "name", title: "Имя" },
  { t: "actions", items: [{ id: "order", title: "Заказать", submit: true }] },
];

const parse = (wire: object) => {
  const card = parseMessageCard(JSON.stringify({ v: 1, ...wire }));
  if (!card) throw new Error("No such card");
  return card;
};

let lastId = 0;
let messageId = "";
let answers: { id: string; f?: Record<string, string>; marker: string }[] = [];
let result: CardAnswerResult = "accepted";

beforeEach(() => {
  lastId += 1;
  messageId = `m${lastId}`;
  answers = [];
  result = "accepted";
  return () => vi.useRealTimers();
});

const host: CardHost = {
  async sendAction(text, _messageId, marker) {
    const sent = parseJson(text.split("\n")[1] ?? "") as (typeof answers)[number];
    answers.push({ ...sent, marker });
    return result;
  },
};

function draw(wire: object, author: Partial<ThreadMessage> = BOT, cardHost = host) {
  const message = sampleMessage({ id: messageId, createdAt: Date.now(), ...author });
  const card = <QloCardView card={parse(wire)} message={message} place={place} />;
  const router = createMemoryRouter([
    { path: "*", element: <CardHostProvider value={cardHost}>{card}</CardHostProvider> },
  ]);
  return <RouterProvider router={router} />;
}

async function open(...shown: Parameters<typeof draw>) {
  const { host: page, show } = await showOnTestPage(draw(...shown));
  const button = (name: string) =>
    [...page.querySelectorAll("button")].find(({ textContent }) => textContent === name);
  return {
    page,
    button,
    press: (name: string) => act(async () => button(name)?.click()),
    change: (...next: Parameters<typeof draw>) => show(draw(...next)),
    async write(text: string) {
      const field = page.querySelector("input");
      const set = Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, "value")?.set;
      await act(async () => {
        set?.call(field, text);
        field?.dispatchEvent(new Event("input", { bubbles: true }));
      });
    },
  };
}

test("all cards of a message are shown, and one that can't be read stays among its words", () => {
  const fence = (card: string) => `\`\`\`qlo-card\n${card}\n\`\`\``;
  const card = (text: string) => fence(JSON.stringify({ v: 1, blocks: [{ t: "header", text }] }));
  const text = ["До", fence("{}"), card("Первая"), "между", card("Вторая")].join("\n");
  expect(findMessageCards({ text, attachments: [] })).toMatchObject({
    cards: [{ blocks: [{ text: "Первая" }] }, { blocks: [{ text: "Вторая" }] }],
    visibleText: `До\n${fence("{}")}\nмежду`,
  });
});

test("a choice stays marked and locks the card until its app has answered", async () => {
  const card = await open({ blocks: [POLL] });
  await card.press("Да");
  expect(answers).toMatchObject([{ id: "yes" }]);
  expect(card.button("Да")?.ariaPressed).toBe("true");
  await card.press("Нет");
  expect(answers).toHaveLength(1);
  // The row was scrolled away.
  const again = await open({ blocks: [POLL] });
  expect(again.button("Нет")?.disabled).toBe(true);

  await card.change({ rev: 1, blocks: [POLL] });
  expect(card.button("Да")?.ariaPressed).toBe("true");
  expect(card.button("Нет")?.disabled).toBe(false);
});

test("a refused answer can be given again, and counts once", async () => {
  result = "failed";
  const card = await open({ blocks: ORDER });
  await card.write("Анна");
  await card.press("Заказать");
  expect(card.button("Заказать")?.ariaPressed).toBe("false");
  await card.press("Заказать");
  await card.write("Анна и Пётр");
  await card.press("Заказать");
  expect(answers.map(({ f }) => f?.name)).toEqual(["Анна", "Анна", "Анна и Пётр"]);
  const [first, second, third] = answers.map(({ marker }) => marker);
  expect(second).toBe(first);
  expect(third).not.toBe(first);

  result = "app-missing";
  await card.press("Заказать");
  expect(card.page.textContent).toContain("Приложение больше не в чате");
  expect(card.button("Заказать")?.disabled).toBe(true);
});

test("everybody answers a personal card once for each of its revisions", async () => {
  const personal = { state: "user", rev: 1, blocks: ORDER };
  const card = await open(personal);
  await card.write("Анна");
  await card.press("Заказать");
  const again = await open(personal);
  expect(again.page.textContent).toContain("Ответ отправлен — видите только вы");
  expect(again.page.querySelector("input")).toMatchObject({ value: "Анна", disabled: true });
  await again.change({ ...personal, rev: 2 });
  expect(again.page.querySelector("input")).toMatchObject({ value: "", disabled: false });

  // A person's card knows no readers.
  await again.change(personal, PERSON);
  expect(again.page.textContent).toContain("Карточка от Кира");
  expect(again.page.textContent).not.toContain("Ответ отправлен");
});

test("what is typed into a card outlives its row", async () => {
  const card = await open({ blocks: ORDER });
  await card.write("Анна");
  expect((await open({ blocks: ORDER })).page.querySelector("input")?.value).toBe("Анна");
});

test("what is typed into a card outlives the answers of others, until it is sent", async () => {
  const card = await open({ rev: 1, blocks: [POLL, ...ORDER] });
  const typed = () => card.page.querySelector("input")?.value;
  await card.write("Анна");
  await card.change({ rev: 2, blocks: [POLL, ...ORDER] });
  expect(typed()).toBe("Анна");
  await card.press("Заказать");
  expect(typed()).toBe("Анна");
  await card.change({ rev: 3, blocks: [POLL, ...ORDER] });
  expect(typed()).toBe("");
});

test("a choice that the network didn't take isn't sent later, beside the next one, and one is told to repeat it", async () => {
  vi.spyOn(navigator, "onLine", "get").mockReturnValue(false);
  const showError = vi.spyOn(appToast, "error");
  const sendMessage = vi.fn().mockRejectedValueOnce(new Error("Нет сети")).mockResolvedValue(null);
  const cancelSend = vi.fn();
  const message = sampleMessage({ text: "" });
  const { host: page } = await showOnTestPage(
    <MemoryRouter>
      <SampleThread act={{ sendMessage, cancelSend }}>
        <MessageCard card={parse({ blocks: [POLL] })} message={message} thread={{ id: "c" }} />
      </SampleThread>
    </MemoryRouter>,
  );
  const press = (at: number) => act(async () => page.querySelectorAll("button")[at]?.click());
  await press(0);
  await press(1);
  const [first, second] = sendMessage.mock.calls.map(([params]) => params);
  expect(cancelSend.mock.calls).toEqual([[first.clientId]]);
  expect(showError.mock.calls).toEqual([["Нет сети — повторите, когда она появится"]]);
  expect(second).toMatchObject({ replyToId: message.id, type: "digital_message_user_action" });
});

test("a die rolls once for a new card, and again for another result", async () => {
  vi.useFakeTimers();
  const card = (segment: string) => ({ blocks: [{ t: "anim", ref: "@dice", segment }] });
  const { page, change } = await open(card("4"));
  const die = () => page.querySelector<HTMLElement>(".qlo-anim-dice")?.dataset;
  const settle = () => act(async () => vi.advanceTimersByTime(900));
  expect(die()?.state).toBe("rolling");
  await settle();
  expect(die()).toMatchObject({ state: "settled", face: "4" });
  // The row was scrolled away and back.
  expect((await open(card("4"))).page.querySelector("[data-state=rolling]")).toBeNull();

  await change(card("6"));
  expect(die()?.state).toBe("rolling");
  await settle();
  expect(die()?.face).toBe("6");
});

test("without somebody to answer, a card only shows", async () => {
  const card = await open({ blocks: [POLL, ...ORDER] }, BOT, {});
  expect(card.button("Да")).toBeUndefined();
  expect(card.button("Заказать")?.disabled).toBe(true);
});

test.each([
  ["https://example.com/report", null, "https://example.com/report"],
  [`https://${location.host}/chats/1?a=1`, "/chats/1?a=1", null],
  [`https://${location.host}//evil.example`, null, null],
  [
    "https://quillo.example/apps/installed/11111111-2222-4333-8444-555555555555/menu",
    "/apps/installed/11111111-2222-4333-8444-555555555555/menu",
    null,
  ],
])("the link %s leads to %s here, or to %s outside", async (url, inside, outside) => {
  const opened = vi.spyOn(window, "open").mockReturnValue(null);
  const message = sampleMessage({ id: messageId, ...BOT });
  const card = parse({ blocks: [{ t: "actions", items: [{ title: "Открыть", url }] }] });
  const router = createMemoryRouter([
    { path: "*", element: <QloCardView card={card} message={message} place={place} /> },
  ]);
  const { host: page } = await showOnTestPage(<RouterProvider router={router} />);
  await act(async () => page.querySelector("button")?.click());
  const { pathname, search } = router.state.location;
  expect(pathname + search).toBe(inside ?? "/");
  expect(opened.mock.calls[0]?.[0] ?? null).toBe(outside);
});

test("a link can be pressed also where the card takes no answers", async () => {
  const url = "https://a.example/";
  const items = [
    { id: "read", title: "Читать", url },
    { id: "yes", title: "Да" },
  ];
  const { button } = await open({ blocks: [{ t: "actions", items }] }, BOT, {});
  expect([button("Читать")?.disabled, button("Да")?.disabled]).toEqual([false, true]);
});

test("what an app writes in lists, tables and headings stays apart", async () => {
  const text = "# Смена\n## Утро\n- Анна\n  - касса\n- Тим\n\n| Час | Кто |\n|-|-|\n| 9 | Кира |\n\nРаз\nдва";
  const { page } = await open({ blocks: [{ t: "text", text }] });
  const lines = [...page.querySelectorAll("p")].map(({ textContent }) => textContent?.trim());
  expect(lines).toEqual(["Смена", "Утро", "Анна", "касса", "Тим", "Час\u2003Кто", "9\u2003Кира", "Раз\nдва"]);
});

const OPTIONS = ["a", "b,c", "b"].map((value) => ({ value, title: value }));

test.each([
  [{ t: "select", id: "x", options: OPTIONS }, {}, "a"],
  [{ t: "select", id: "x", options: OPTIONS, value: "gone" }, {}, "gone"],
  [{ t: "checklist", id: "x", options: OPTIONS, values: ["b,c"] }, {}, "b,c"],
  [{ t: "checklist", id: "x", options: OPTIONS }, { x: "a,b,c" }, "a,b,c"],
  [{ t: "checklist", id: "x", options: OPTIONS }, { x: "b,a" }, "a,b"],
  [{ t: "toggle", id: "x", title: "X", value: 1 }, {}, "1"],
  [{ t: "slider", id: "x", min: 2 }, {}, "2"],
  [{ t: "date", id: "x", value: 1_700_000_000 }, {}, "1700000000"],
  [{ t: "date", id: "x", value: 1_700_000_000 }, { x: "" }, ""],
  [{ t: "input", id: "x", value: "как было" }, { x: "" }, ""],
])("%o with %o is sent as %s", (block, form, sent) => {
  expect(buildCardAnswerFields(parse({ blocks: [block] }).blocks, form)).toEqual({ x: sent });
});

const CHECKLIST = { t: "checklist", id: "x", options: OPTIONS };

test.each([
  ["a tick is added to those that others have set", CHECKLIST, "a", { values: ["b"] }, "a,b"],
  ["a tick that was taken away stays away", { ...CHECKLIST, values: ["a", "b"] }, "b", { values: ["a"] }, ""],
  ["a choice stays while nobody has made another", { t: "toggle", id: "x", title: "X" }, "1", {}, "1"],
  ["a choice gives way to a newer one", { t: "stepper", id: "x", value: 2 }, "3", { value: 7 }, "7"],
  ["words stay", { t: "input", id: "x", value: "Глина" }, "Песок", { value: "Гипс" }, "Песок"],
  ["a word taken back covers nothing", { t: "input", id: "x" }, "", { value: "Гипс" }, "Гипс"],
])("in a card that others answer meanwhile, %s", (_, block, text, news, sent) => {
  const upon = buildCardAnswerFields(parse({ blocks: [block] }).blocks, {}).x ?? "";
  const { blocks } = parse({ blocks: [{ ...block, ...news }] });
  expect(buildCardAnswerFields(blocks, enteredUpon(blocks, { x: { text, upon } }))).toEqual({ x: sent });
});

test("numbers are stepped within their range, and without noise", () => {
  const [block] = parse({ blocks: [{ t: "stepper", id: "x", max: 1, step: 0.1 }] }).blocks;
  if (block?.t !== "stepper") throw new Error("No stepper");
  expect([stepRange(block, 0.2, 1), stepRange(block, 0.95, 1), stepRange(block, 0, -1)]).toEqual([
    "0.3",
    "1",
    "0",
  ]);
});

test("a date is entered in local time", () => {
  const time = new Date(2026, 2, 5, 9, 5).getTime();
  expect(dateFieldValue(time, true)).toBe("2026-03-05T09:05");
  expect(readDateField("2026-03-05T09:05")).toBe(String(time / 1000));
  expect([dateFieldValue(undefined, true), readDateField("")]).toEqual(["", ""]);
});

test.each([
  [[0, 10], 3, [0, 5, 10]],
  [[4], 2, [4, 4]],
  [[], 2, [0, 0]],
  [[1, 2, 3], 1, [1]],
  [[1, 2], 0, []],
])("the course %o over %i points is %o", (values, count, course) => {
  expect(resampleValues(values, count)).toEqual(course);
});
