import { act } from "react";
import { renderToStaticMarkup } from "react-dom/server";
import { beforeAll, expect, test, vi } from "vitest";
import { unlistedMention } from "@/entities/messages/mentionIdentity";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { FormattedText, MessageMarkdown } from "./MessageMarkdown";
import { findTaskLines } from "./messageTree";

beforeAll(() => FormattedText.part.load());

/** The elements of a message without what only makes them look well. */
async function drawn(content: string): Promise<string> {
  const { host } = await showOnTestPage(<MessageMarkdown content={content} />);
  const text = host.firstElementChild?.innerHTML ?? "";
  return text.replace(/ (?!href|value)[\w-]+="[^"]*"/g, "").replaceAll("\n", "⏎");
}

/** An answer right below a quote is nobody else's words. */
const TABLE =
  "<div><table><thead><tr><th>a</th></tr></thead><tbody><tr><td>1</td></tr></tbody></table></div>";
const QUOTES =
  "<blockquote><p>вопрос</p></blockquote><p>ответ</p><blockquote><p>ещё⏎два</p></blockquote><p>и да</p>";

test.each([
  ["Спасибо!\nДо завтра\n\n\nПока", "<p>Спасибо!⏎До завтра</p><p>Пока</p>"],
  ["- молоко\n+ хлеб", "<p>- молоко⏎+ хлеб</p>"],
  ["Список:\n1. раз\nдальше", "<div>Список:</div><ol><li><span>1. </span>раз</li></ol><p>дальше</p>"],
  [
    "Список:\n\n* раз\n\nПока",
    "<div>Список:</div><div><br></div><ul><li>раз</li></ul><div><br></div><p>Пока</p>",
  ],
  ["> вопрос\nответ\n\n> ещё\n> два\nи да", QUOTES],
  ["Скидки:\n> 20 000 ₽ — 3 %\n>50 000 ₽ — 5 %", "<p>Скидки:⏎&gt; 20 000 ₽ — 3 %⏎&gt;50 000 ₽ — 5 %</p>"],
  [">= 50 шт. — 3 %\n\n>:(", "<p>&gt;= 50 шт. — 3 %</p><p>&gt;:(</p>"],
  ["* > 5 шт.\n* >=9", "<ul><li>&gt; 5 шт.</li><li>&gt;=9</li></ul>"],
  ["> 15:30, у входа\n\nда", "<blockquote><p>15:30, у входа</p></blockquote><p>да</p>"],
  ["2) да\n5) нет", '<ol><li value="2"><span>2. </span>да</li><li value="5"><span>5. </span>нет</li></ol>'],
  ["|a|\n|-|\n|1|\nЦены с мая", `${TABLE}<p>Цены с мая</p>`],
  ["1990. Первая печь\nи первый хлеб", "<p>1990. Первая печь⏎и первый хлеб</p>"],
  ["1. раз\n1. два", "<ol><li><span>1. </span>раз</li><li><span>2. </span>два</li></ol>"],
  ["120*60*75, 2м*3м*4 и *5*6*", "<p>120*60*75, 2м*3м*4 и <em>5*6</em></p>"],
  ["=(B2+B3)*C2+B4*C4, a*b*(c+d) (*тут*)", "<p>=(B2+B3)*C2+B4*C4, a*b*(c+d) (<em>тут</em>)</p>"],
  ["бл*н, х**ня, ну и х***ня, **API**шка", "<p>бл*н, х**ня, ну и х***ня, <strong>API</strong>шка</p>"],
  ["^_^ до завтра ^_^ *_*", "<p>^_^ до завтра ^_^ *_*</p>"],
  [
    "поправь __init__.py, self.__class__, __это важно__ и __срочно__",
    "<p>поправь __init__.py, self.__class__, <strong>это важно</strong> и <strong>срочно</strong></p>",
  ],
  ["a\\_b, \\\\server\\_docs, D:\\Фото\\_2025", "<p>a_b, \\\\server\\_docs, D:\\Фото\\_2025</p>"],
  ["D:\\Наши сметы\\_Май\\(2) *тут*", "<p>D:\\Наши сметы\\_Май\\(2) <em>тут</em></p>"],
  ["Д`Арк, to`g`ri, yo`q, `код`", "<p>Д`Арк, to`g`ri, yo`q, <code>код</code></p>"],
  ["> Yo`q\n> **bo`ldi**", "<blockquote><p>Yo`q⏎<strong>bo`ldi</strong></p></blockquote>"],
  ["``a` b", "<p>``a` b</p>"],
  ["«https://a.example/b»", '<p>«<a href="https://a.example/b">https://a.example/b</a>»</p>'],
  ["1. +\n1. -", "<ol><li><span>1. </span>+</li><li><span>2. </span>-</li></ol>"],
  ["```npm i```\n- потом", "<p><code>npm i</code>⏎- потом</p>"],
  ["* раз\n  * два", "<ul><li>раз<ul><li>два</li></ul></li></ul>"],
  ["итог:\n    отступ", "<p>итог:⏎&nbsp;&nbsp;&nbsp;&nbsp;отступ</p>"],
  ["текст\n---", "<p>текст</p><hr>"],
  ["~~~ С праздником! ~~~\n~~~Ура~~~", "<p>~~~ С праздником! ~~~⏎~~~Ура~~~</p>"],
  ["~раз~ ~~два~~", "<p>~раз~ <del>два</del></p>"],
  ["a <b>x</b>", "<p>a &lt;b&gt;x&lt;/b&gt;</p>"],
  ["<div>\n**x**\n</div>", "<p>&lt;div&gt;⏎**x**⏎&lt;/div&gt;</p>"],
  ["[a](ftp://a.example) [b](/chats/5)", '<p><span>a</span> <a href="/chats/5">b</a></p>'],
  ["#### @[all]\n\n**@[all]**", "<h4>@[all]</h4><p><strong><span><bdi>@all</bdi></span></strong></p>"],
  ["[Анна]: да", "<p>[Анна]: да</p>"],
  ["`@[all]` [^1]\n\n[^1]: b", "<p><code>@[all]</code> [^1]</p><p>[^1]: b</p>"],
])("%j is drawn as people mean it", async (text, elements) => {
  expect(await drawn(text)).toBe(elements);
});

test.each([
  ["```js\nlet a\n```", "js", "let a"],
  ["```SELECT * FROM users\nWHERE id = 5\n```", "Code", "SELECT * FROM users\nWHERE id = 5"],
])("the code %j is headed %s and loses no word", async (text, language, code) => {
  const { host } = await showOnTestPage(<MessageMarkdown content={text} />);
  expect([host.querySelector("span")?.textContent, host.querySelector("pre")?.textContent]).toEqual([
    language,
    code,
  ]);
});

test("a text has its paragraphs before the parser has come, so that its message doesn't change its size", () => {
  const { part } = FormattedText;
  const { current } = part;
  delete part.current;
  // Sent from a form, line breaks come back like this.
  const meanwhile = renderToStaticMarkup(<MessageMarkdown content={"**Раз**\r\nдва\r\n\r\nТри"} />);
  Object.assign(part, { current });
  expect(meanwhile.match(/<p/g)).toHaveLength(2);
});

test("a sent text that comes back with other line breaks keeps its elements: a finger may rest on one", async () => {
  const { host, show } = await showOnTestPage(<MessageMarkdown content={"Раз\nдва\n\nТри"} />);
  const paragraphs = [...host.querySelectorAll("p")];
  await show(<MessageMarkdown content={"Раз\r\nдва\r\n\r\nТри"} />);
  expect(paragraphs.map(({ textContent }) => textContent)).toEqual(["Раз\nдва", "Три"]);
  expect([...host.querySelectorAll("p")].every((element, index) => element === paragraphs[index])).toBe(true);
});

test("a log too long for the parser still names who is to read it", async () => {
  expect(await drawn(`@[all]${"\nстрока".repeat(2001)}`)).toMatch(/^<p><span><bdi>@all/);
});

test("a ticked box is found again in the text as it was written", async () => {
  const text = "Дела:\n- [x] раз\n  - [ ] два\n\nЕщё:\n> - [ ] три\n```\n- [ ] код\n```\n1. [ ] четыре";
  const toggle = vi.fn();
  const { host, show } = await showOnTestPage(<MessageMarkdown content={text} onToggleTaskItem={toggle} />);
  const boxes = [...host.querySelectorAll<HTMLButtonElement>("[role=checkbox]")];
  for (const box of boxes) await act(async () => box.click());

  const lines = text.split("\n");
  const tickedLines = toggle.mock.calls.map(([index]) => lines[findTaskLines(text)[index] ?? -1]);
  expect(tickedLines).toEqual(["- [x] раз", "  - [ ] два", "> - [ ] три", "1. [ ] четыре"]);
  expect(host.querySelector(".line-through")?.textContent?.trim()).toBe("раз");

  const quote = ':::qlo-citation{href="qlo-doc:1"}\nцитата';
  await show(<MessageMarkdown content={`${text}\n${quote}`} onToggleTaskItem={toggle} />);
  expect(host.querySelectorAll("[role=checkbox]:disabled")).toHaveLength(4);
  expect(host.querySelector("blockquote:last-child")?.textContent).toBe("цитата");
});

test("the mention of a person or a bot opens a card, and adds no words to the text", async () => {
  const resolveMention = (...[type, id]: Parameters<typeof unlistedMention>) => ({
    ...unlistedMention(type, id),

    label: `имя${id}`,
    isResolved: true,
    resolution: id === "7" ? ("digital" as const) : ("team" as const),
  });
  const text = "@[user:5] @[agent:7] @[agent:8] @[role:9]";
  const { host } = await showOnTestPage(
    <MessageMarkdown content={text} mentionResolver={{ resolveMention }} />,
  );
  expect([...host.querySelectorAll("button")].map((button) => button.getAttribute("aria-label"))).toEqual([
    "Открыть карточку пользователя имя5",
    "Открыть профиль бота имя7",
  ]);
  expect(host.textContent).toBe("@имя5 @имя7 @имя8 @имя9");
});

test("a mention carries the name of today, and opens what it names", async () => {
  const text = "@[user:5] [[document:9]] [[channel-thread:4:5]] [[channel-thread:abc]]";
  const open = vi.fn();
  const home = { threadId: "7" };
  const resolver = (name: string) => ({
    resolveMention: (...[type, id]: Parameters<typeof unlistedMention>) =>
      type === "document"
        ? unlistedMention(type, id)
        : { ...unlistedMention(type, id), label: name, isResolved: true },
  });
  const page = (name: string) => (
    <MessageMarkdown
      content={text}
      mentionResolver={resolver(name)}
      documentNameById={new Map([["9", "План"]])}
      documentHome={home}
      onOpenDocument={open}
      onOpenChannelRelationThread={open}
    />
  );
  const { host, show } = await showOnTestPage(page("Вера"));
  expect(host.textContent).toBe("@Вера План Вера [[channel-thread:abc]]");
  await show(page("Вера Соколова"));
  expect(host.textContent).toContain("@Вера Соколова");

  for (const button of host.querySelectorAll("button")) await act(async () => button.click());
  expect(open.mock.calls).toEqual([
    ["9", home],
    ["4", "5"],
  ]);
});
