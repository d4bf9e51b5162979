// @vitest-environment jsdom
import { afterEach, describe, expect, test } from "vitest";
import { GIF_HOSTS } from "@/shared/config/deployment";
import { noonOfLocalDay } from "@/shared/lib/format/dates";
import { i18n } from "@/shared/lib/i18n/translate";
import { gifPreviewText, parseGifMessage } from "./gif";
import { bridgeMessagePreviewText, htmlToPlainText } from "./outsideText";
import { listedPlainText, messagePlainText, plainListMarkers, replaceMentionTokens } from "./plainText";
import { attachmentPreviewLabel, attachmentSummaryText } from "./preview";
import { localizeSystemEventLine, localizeSystemEventText, systemPreviewLine } from "./systemTexts";

const UUID = "0a1b2c3d-0a1b-0a1b-0a1b-0a1b2c3d4e5f";
const nameOf = (type: string, id: string) => (id === "42" || id === UUID ? `Анна (${type})` : "");

test.each([
  ["- купить\n* хлеб\n- [x] молоко\n+ [ ] сыр", "- купить\n• хлеб\n☑ молоко\n☐ сыр"],
  ["1. a\n   1. b\n2. c", "1. a\n1. b\n2. c"],
  ["3. a\r\n7) b", "3. a\n7. b"],
  ["2. a\n2. b\n2. c", "2. a\n3. b\n4. c"],
  ["1. a\nтекст\n1. b", "1. a\nтекст\n1. b"],
  ["\t\t* a\n1000. b", "\t\t* a\n1000. b"],
])("the list %j is written %j", (text, plain) => {
  expect(plainListMarkers(text)).toBe(plain);
});

test.each([
  ["@[user:42] привет", "@Анна (user) привет"],
  ["@[user:7], [[document:42]], @all", "@пользователь, Анна (document), @all"],
  [`@agent:${UUID}]] и @agent:abc`, "@Анна (agent) и @agent:abc"],
  ["@[bot:42] [[document:d1", "@[bot:42] [[document:d1"],
  ["[[ @[user:42], [@[user:42]]", "[[ @Анна (user), [@Анна (user)]"],
])("%s names who is meant", (text, named) => {
  expect(replaceMentionTokens(text, nameOf)).toBe(named);
});

test.each([
  ["смотри https://a.b/C.GIF\n\n\n\nтут", "https://a.b/C.GIF", "смотри \n\nтут"],
  [`https://media.${GIF_HOSTS[0]}/1`, `https://media.${GIF_HOSTS[0]}/1`, "🖼️ GIF"],
  ["http://a.b/c.gif", undefined, "http://a.b/c.gif"],
  ["```\nhttps://a.b/c.gif\n```", undefined, "```\nhttps://a.b/c.gif\n```"],
])("the GIF of %j", (text, gifUrl, preview) => {
  expect(parseGifMessage(text)?.gifUrl).toBe(gifUrl);
  expect(gifPreviewText(text)).toBe(preview);
});

test.each([
  ["<p>a</p><p>b<br>c</p><script>x</script>", "a b c"],
  [" a \n b ", "a b"],
])("the letter %j reads %j", (html, text) => {
  expect(htmlToPlainText(html)).toBe(text);
});

describe("a message on one line", () => {
  const message = [
    "# Отчёт &amp; план",
    "> **Важно**: _срочно_, snake_case",
    "* [ссылка](https://a.b) и `код`",
    "```js\nlet a\n```",
    "@[user:42] https://c.d",
    "```qlo-card\n{}\n```",
  ].join("\n");

  test("keeps the words of code", () => {
    expect(messagePlainText(message, nameOf)).toBe(
      "Отчёт & план Важно: срочно, snake_case • ссылка и код let a @Анна (user) https://c.d",
    );
    expect(messagePlainText('Вот:\n:::qlo-citation{href="qlo-doc:1#a:b"}\nцитата\n:::\nконец')).toBe(
      "Вот: цитата конец",
    );
    expect(messagePlainText("```одна строка```")).toBe("одна строка");
    expect(messagePlainText("```две\nстроки```")).toBe("две строки");
    expect(messagePlainText("2 * 3 * 4")).toBe("2 * 3 * 4");
  });

  test("leaves out addresses only in lists, where they would take the room of the words", () => {
    const invitation = "**Созвон тут: https://a.b/_c_/__d__**, в 15:00, список []";
    expect(messagePlainText(invitation)).toBe("Созвон тут: https://a.b/_c_/__d__, в 15:00, список []");
    expect(listedPlainText(invitation)).toBe("Созвон тут: в 15:00, список");
    expect(listedPlainText("План (https://a.b/c_(d)), «https://a.b/c» и (https://a.b)")).toBe("План , и");
    expect(listedPlainText("https://a.b/c")).toBe("https://a.b/c");
  });

  test.each([
    ["> Кто едет?\n> Кому по пути?\n\nЯ, после трёх", "Я, после трёх"],
    ["> Кто едет?\n> Кому по пути?", "Кто едет? Кому по пути?"],
    ["> 20 000 ₽ — 3 %\n>50 000 ₽ — 5 %\nДоставка даром", "> 20 000 ₽ — 3 % >50 000 ₽ — 5 % Доставка даром"],
    ["> 20 000 ₽\r\n\r\n> 50 000 ₽\r\n> 90 000 ₽", "> 20 000 ₽ > 50 000 ₽ > 90 000 ₽"],
    [">= 50 шт. — 3 %\n\nДоставка даром", ">= 50 шт. — 3 % Доставка даром"],
    ["Д`Арк, to`g`ri, yo`q, `код`", "Д`Арк, to`g`ri, yo`q, код"],
    ["> 15:30, у входа\n\nда", "да"],
    ["> 1. Мука\n> 2. Яйца", "1. Мука 2. Яйца"],
    ["=(B2+B3)*C2*(B4+B5), (*тут*) и *там*, да", "=(B2+B3)*C2*(B4+B5), (тут) и там, да"],
    ["(длина+ширина)*2, отель 4*", "(длина+ширина)*2, отель 4*"],
    ["~~~ Ура! ~~~ ~~Завтра~~", "~~~ Ура! ~~~ Завтра"],
    ["отель 5*, завтрак, 4* ^_^ и ^_^", "отель 5*, завтрак, 4* ^_^ и ^_^"],
    ["*см.* _здесь_, 2 * 3 * 4, 20*30*40 см", "см. здесь, 2 * 3 * 4, 20*30*40 см"],
    ["Итог\n---\n> > ***да***", "Итог да"],
    ["---", "---"],
    ["__Важно__: поправь __init__.py и a__b__c", "Важно: поправь __init__.py и a__b__c"],
  ])("tells what %j says itself", (text, line) => {
    expect(messagePlainText(text)).toBe(line);
  });
});

describe("a message without a text", () => {
  const file = (type: string, extension = "", name = "") => ({ type, extension, name });
  test.each([
    [
      [file("FILE"), file("MEDIA", "png"), file("media"), file("MEDIA", "ogg", "Voice-1-5.ogg")],
      "Голосовое сообщение, 2 фото, файл",
    ],
    [Array(3).fill(file("document")), "3 файла"],
    [Array(5).fill(file("FILE")), "5 файлов"],
    [[file("MEDIA", "MP4", "videonote-1-5"), file("MEDIA", "MP4")], "Видеосообщение, видео"],
    [[file("LINK"), file("TAG")], null],
    [[file("FILE"), file("MEDIA", "", "Запись звонка")], "Запись звонка"],
    [null, null],
  ])("%j is told as %s", (attachments, text) => {
    expect(attachmentSummaryText(attachments)).toBe(text);
  });

  test("is a sticker or a call before it is files", () => {
    expect(attachmentSummaryText([file("FILE")], "message", { emojis: [" 🎉 "] })).toBe("Стикер 🎉");
    expect(attachmentSummaryText([file("FILE")], "call")).toBeNull();
    expect(attachmentPreviewLabel([file("IMAGE"), file("FILE")])).toBe("Медиа");
    expect(attachmentPreviewLabel([file("poem")])).toBe("Файл");
  });

  test.each([
    [{ text: " Добрый день" }, "Добрый день"],
    [{ text: "# Готово\n**Цены** добавлены:\n```js\nlet a\n```" }, "Готово Цены добавлены: let a"],
    [{ text: "", attachments: [file("file", "pdf", "Счёт")] }, "Счёт.pdf"],
    [{ text: " ", attachments: [file("media")] }, "Изображение"],
    [{ text: "" }, "Вложение"],
    [{ text: "да", type: "digital_message_user_action" }, ""],
  ])("from outside, %j, is told as %s", (message, text) => {
    expect(bridgeMessagePreviewText({ attachments: [], ...message })).toBe(text);
  });
});

describe("a system event", () => {
  const MIDNIGHT = new Date(2026, 2, 5).getTime();

  afterEach(async () => {
    await i18n.changeLanguage("ru");
  });

  test.each([
    ["thread_user_added", "Добавлены участники: Анна, Олег", "Добавлены участники: Анна, Олег"],
    ["thread_user_added", "Добавлен участник в тред: Анна, Олег", "Добавлены участники: Анна, Олег"],
    ["call", "Звонок идёт уже 5 минут", "Звонок идёт"],
    [
      "thread_custom_field_updated",
      `Поле «deadline» изменено: ${MIDNIGHT}`,
      "Поле «Дедлайн» изменено: 5 марта 2026 г.",
    ],
    [
      "thread_custom_field_updated",
      `Поле «Выпуск» изменено: ${noonOfLocalDay("2026-03-05")}`,
      "Поле «Выпуск» изменено: 5 марта 2026 г.",
    ],
    ["thread_custom_field_updated", "Поле «Бюджет» изменено", "Поле «Бюджет» изменено"],
    ["party_started", " Праздник в треде ", "Праздник в треде"],
  ])("%s is told in today's words", (type, sentence, text) => {
    expect(localizeSystemEventText(type, sentence)).toBe(text);
  });

  test.each([
    ["thread_tag_added", "срочно", "Tag: срочно"],
    ["thread_user_added", "Добавлены участники: Анна, Олег", "Members: Анна, Олег"],
    ["call_ended", "Звонок завершён (1:05:09)", "Call ended (1:05:09)"],
    ["thread_status_updated", "Статус изменён", "Status"],
  ])("%s is told anew in another language", async (type, sentence, text) => {
    i18n.addTexts("en", {
      "Тег навешен": "Tag",
      "Добавлены участники": "Members",
      "Звонок завершён": "Call ended",
      "Статус изменён": "Status",
    });
    await i18n.changeLanguage("en");
    expect(localizeSystemEventText(type, sentence)).toBe(text);
    i18n.removeTexts("en");
  });

  test.each([
    ["thread_status_updated", "Статус изменён", "Анна сменил(а) статус"],
    ["thread_status_updated", "Статус изменён: В работе", "Анна: Статус изменён: В работе"],
    ["thread_user_joined", "Вошёл(-ла) в чат: Анна", "Анна вошёл(-ла) в чат"],
    ["thread_tag_added", "срочно", "Анна: срочно"],
  ])("%s, %s names its author", (type, sentence, line) => {
    expect(localizeSystemEventLine(type, sentence, "Анна")).toBe(line);
  });

  test("is told apart from what people write", () => {
    expect(systemPreviewLine("message", "Привет", "Анна")).toEqual({ text: "Привет", withAuthor: false });
    expect(systemPreviewLine("call", "Звонок", "Анна")).toEqual({ text: "Анна: Звонок", withAuthor: true });
  });
});
