/*
 * Builds one thread that shows what a client has to display: texts, replies, files, cards, events
 * and calls. seedGallery creates the thread, adds the documents and hands a single GalleryWriter
 * to the write functions in turn. The writer holds the clock they share, so messages follow each
 * other a minute apart in the order of the calls, and samples written through show get a naming
 * line before them. The order counts, because later messages refer to documents and messages made
 * earlier.
 */
import { writeBlock } from "../fencedBlocks.ts";
import type { Attachment, AuthorRef, Json, Message, Stream, Thread } from "../records.ts";
import { roundVideo, sample, textFile, voiceNote } from "../samples.ts";
import { drawScenery } from "../scenery.ts";
import { playTune } from "../sound.ts";
import { authorView } from "../views/people.ts";
import { stickerView } from "../views/stickers.ts";
import { CARDS, PERSONAL_CARD, TOO_NEW_CARD } from "./cards.ts";
import { HOURS_BLOCK, seedDocuments } from "./documents.ts";
import { EVENT_LINES } from "./eventLines.ts";
import { galleryCalls } from "./galleryCalls.ts";
import { DAY, HOUR, MINUTE, type Seeding } from "./seeding.ts";

const MARKDOWN = `# Заголовок
## Поменьше
**Жирный**, *наклонный*, ~~зачёркнутый~~, \`код в строке\`, [ссылка](https://example.com).

- мука
- вода
  - тёплая
1. Замесить
2. Подождать

- [x] Печь включена
- [ ] Хлеб внутри

> Тесто не любит спешки.

| Хлеб | Цена |
| --- | ---: |
| Ржаной | 95 ₽ |
| Белый | 70 ₽ |

\`\`\`ts
const loaf = bake({ minutes: 40 });
\`\`\`
\`\`\`python
for loaf in oven: print(loaf)
\`\`\`
\`\`\`sql
select name, price from breads order by price;
\`\`\`
\`\`\`bash
curl https://example.com/menu
\`\`\`
\`\`\`json
{ "bread": "rye", "grams": 600 }
\`\`\``;

/**
 * The index starts at 0 and the printed day at 1, so the quiet days, where day % 3 is 0, read as
 * 1, 4, 7 and so on.
 */
const LONG_TEXT = Array.from(
  { length: 24 },
  (_, day) =>
    `День ${day + 1}. Закваска ${day % 3 ? "пузырится и пахнет яблоками" : "сегодня тихая, но живая"}. Добавили ложку муки, две ложки тёплой воды, накрыли полотенцем и убрали подальше от окна. Вечером она поднялась почти вдвое, и мы решили не торопиться.`,
).join("\n\n");

/** 32-bit FNV-1a, by which a quote of a document knows whether it still matches. */
function fingerprint(text: string): string {
  let hash = 2166136261;
  // The hash runs over UTF-8 bytes, so a Cyrillic letter takes two rounds. Math.imul keeps the
  // product within 32 bits, and >>> 0 makes it unsigned; without that toString could return a
  // minus sign.
  for (const byte of Buffer.from(text)) hash = Math.imul(hash ^ byte, 16777619) >>> 0;
  // Padding keeps the result at eight digits even when the hash starts with zeros.
  return hash.toString(16).padStart(8, "0");
}

const citation = (href: string, text: string) => `:::qlo-citation{href="${href}"}\n${text}\n:::`;

/** One message of every kind, each under a line that names it. */
export function seedGallery(seeding: Seeding, dev: Stream): void {
  const { now } = seeding;
  const people = ["owner", "kira", "admin", "member", "ilya", "sofya"];
  const thread = seeding.thread("gallery", {
    type: "STREAM_THREAD",
    title: "Галерея сообщений",
    createdAt: now - 3 * DAY,
    userIds: people.map((key) => seeding.person(key)),
    placements: [{ streamId: dev.id, statusId: dev.statuses[1]?.id ?? null, position: 91 }],
  });
  // Comes after the thread, whose path the documents read from world.keys, and before the texts,
  // which link to doc-long.
  seedDocuments(seeding, thread);
  const writer = new GalleryWriter(seeding, thread);
  writeTexts(writer);
  writeReplies(writer, dev);
  writeFiles(writer);
  writeCards(writer);
  writeRest(writer);
  // The message clock starts two days back, so the thread is given a fresher time by hand once the
  // writing is done.
  thread.updatedAt = now - HOUR;
  seeding.settle(thread);
  // Unlike the early read in writeTexts, this one comes after the last message and covers the
  // whole gallery for its six members.
  seeding.read(thread, people);
}

/**
 * Writes into one thread and remembers when the last message was sent. The write functions must
 * share one instance: a second would start again from two days ago and date its messages before
 * those already written.
 */
class GalleryWriter {
  /**
   * Time of the latest message. put moves it on before writing, so the first message is two days
   * less a minute old.
   */
  private at: number;
  readonly kira: AuthorRef;
  readonly owner: AuthorRef;
  readonly bot: AuthorRef;

  constructor(
    readonly seeding: Seeding,
    readonly thread: Thread,
  ) {
    this.at = seeding.now - 2 * DAY;
    this.kira = seeding.user("kira");
    this.owner = seeding.user("owner");
    this.bot = { kind: "digital_user", id: seeding.id("bot helper") };
  }

  /** A line that names what follows, and then that. */
  show(name: string, given: Partial<Message> | string, author: AuthorRef | null = this.kira): Message {
    // The naming line is by the owner. The caller gets back the sample instead of this line, and
    // can reply to it or change it.
    this.put(`${name}:`, this.owner);
    return this.put(given, author);
  }

  put(given: Partial<Message> | string, author: AuthorRef | null = this.kira): Message {
    this.at += MINUTE;
    return this.seeding.write(this.thread, author, this.at, given);
  }

  file(given: Omit<Attachment, "id">): Attachment {
    // log.head keeps files of the same name in different messages apart. Files of one message are
    // made before it is written and share the head, so their names have to differ.
    return { id: this.seeding.id(`gallery file ${this.thread.log.head} ${given.name}`), ...given };
  }

  picture(number: number, width = 1200, height = 800): Attachment {
    const size = { width, height };
    const content = drawScenery(number, width, height);
    return this.file({ type: "MEDIA", name: `вид ${number}`, extension: "png", ...size, content });
  }
}

function writeTexts(writer: GalleryWriter): void {
  const { seeding } = writer;
  const { world } = seeding;
  const readByMany = writer.show("Прочитали двадцать человек", "Печенье на кухне!");
  const members = [...world.people.values()].filter(({ id }) => world.roles.has(id));
  // Kira wrote the message, so she is not counted among its readers.
  const readers = members.filter(({ key }) => key !== "kira").slice(0, 20);
  // Has to happen now, while the log ends at this message; a read after the later samples would
  // cover those too.
  seeding.read(
    writer.thread,
    readers.map(({ key }) => key),
  );
  writer.show("Простое", "Хлеб сегодня удался.");
  writer.show("Очень длинное", LONG_TEXT);
  writer.show("С разметкой", MARKDOWN);
  writer.show("Один смайлик", "🥐");
  // Two and three emoji follow the single one without a naming line of their own.
  writer.put("🥐☕");
  writer.put("🥐☕😍");
  const page = "https://example.com/bread";
  writer.show("Ссылка", {
    text: `Посмотрите рецепт: ${page}`,
    extras: {
      web_page: {
        url: page,
        site_name: "example.com",
        title: "Ржаной хлеб на закваске",
        description: "Пять дней терпения и сорок минут в печи.",
        image: { width: 1200, height: 630 },
      },
    },
  });
  writer.show("Движущаяся картинка", `${world.mediaUrl ?? "https://example.com"}/gifs/bun.gif`);
  // Gives undefined for an unknown key, and the text would then contain that word, so the owner,
  // doc-long and dev-2 must have their keys before the gallery is written.
  const id = (key: string) => world.keys.get(key)?.id;
  writer.show(
    "Упоминания и ссылки",
    `@[user:${id("owner")}], @[digital_user:${writer.bot.id}] и @[all]: документ [[document:${id("doc-long")}]], ` +
      `чат [[thread:${id("dev-2")}]], контакт [[contact:1]], агент @[agent:${seeding.id("agent")}], ` +
      "канал [[channel-thread:1:2]]",
  );
  writer.show("Двенадцать реакций", {
    text: "Мы выиграли конкурс пирогов!",
    reactions: ["👍", "❤️", "🔥", "🎉", "😂", "😮", "🥐", "👏", "💯", "🙏", "😍", "🚀"].map(
      (emoji, index) => ({
        emoji,
        userId: readers[index % readers.length]?.id ?? "",
        at: readByMany.createdAt + index * 1000,
      }),
    ),
  });
}

function writeReplies(writer: GalleryWriter, dev: Stream): void {
  const { kira, seeding } = writer;
  const { world } = seeding;
  const first = writer.show("Ответ", "Сколько печь ржаной хлеб? И какая нужна температура?");
  writer.put({ text: "Сорок минут.", repliedId: first.id }, seeding.user("ilya"));
  // The offset is an index into the text of first: its opening question takes 25 characters, and
  // with a space, one letter and another space the quoted words begin at 28.
  const quote = { text: "какая нужна температура", offset: 28 };
  writer.show("Ответ с цитатой", {
    text: "220 градусов.",
    repliedId: first.id,
    extras: { reply_quote: quote },
  });
  // These words do not occur in the first message, and the flag beside the quote says so.
  writer.show("Цитаты больше нет", {
    text: "Это уже исправлено.",
    repliedId: first.id,
    extras: { reply_quote: { text: "сто часов", offset: 0 }, reply_quote_unavailable: true },
  });
  const gone = writer.put("Это сообщение удалят.");
  writer.show("Ответ на удалённое", { text: "Жаль, хороший был рецепт.", repliedId: gone.id });
  // Removed only after the reply has been written. The dates agree with that order: the reply
  // comes two minutes after the message and the deletion an hour after it.
  writer.thread.log.remove(gone, gone.createdAt + HOUR);
  // A null author stands for a sender whose name is hidden.
  const forwarded = (from: AuthorRef | null): Json => ({
    forwarded_message_id: seeding.id("forwarded"),
    forwarded_from: authorView(world, from),
  });
  writer.show("Переслано от человека", { text: "Печь починили!", extras: forwarded(seeding.user("timur")) });
  writer.show("Переслано от бота", { text: "Отчёт готов.", extras: forwarded(writer.bot) });
  writer.show("Переслано, имя скрыто", { text: "Говорят, будет новый магазин.", extras: forwarded(null) });
  writer.show("Копия из связанного чата", {
    text: "Принтер приехал.",
    extras: {
      mirror: {
        message_id: seeding.id("mirrored"),
        place: { type: "stream_thread", thread_id: world.keys.get("dev-2")?.id, stream_id: dev.id },
      },
    },
  });
  const edited = writer.show("Исправлено", "Открываемся в семь, а не в восемь.");
  // The distance between updatedAt and createdAt is what sets this message apart as edited.
  edited.updatedAt = edited.createdAt + 5 * MINUTE;
  const pinned = writer.show("Закреплено", "Код от склада: спросите у Лидии.");
  pinned.pinned = { at: pinned.createdAt + MINUTE, by: kira.id };
  writer.show("Только для своих", { text: "Премии обсудим в пятницу.", scopeStreamId: dev.id });
  // The log carries its own flag for holding a message limited to a stream, raised here next to
  // that message.
  writer.thread.log.hasScoped = true;
  writer.show("Опубликовано в мост", {
    text: "Новые часы работы: с 7 до 21.",
    extras: {
      published_bridge_threads: ["PENDING", "DELIVERED", "FAILED"].map((status, index) => ({
        bridge: { id: seeding.id("bridge mail"), name: "Почта" },
        thread_id: `letter-${index + 1}`,
        delivery_status: status,
        ...(status === "FAILED" ? { error_info: "Ящик переполнен" } : {}),
      })),
    },
  });
}

function writeFiles(writer: GalleryWriter): void {
  const { seeding } = writer;
  const { now, world } = seeding;
  // Sizes repeat in threes: 1200 by 800, 800 by 800, 1200 by 1200. The calls below use the numbers
  // 1, 2 to 3, 4 to 6, 7 to 11 and 12 to 21, so no drawing number occurs twice.
  const pictures = (from: number, count: number) =>
    Array.from({ length: count }, (_, index) =>
      writer.picture(from + index, index % 3 === 1 ? 800 : 1200, index % 3 === 2 ? 1200 : 800),
    );
  const send = (name: string, attachments: Attachment[], text: string | null = null) =>
    writer.show(name, { text, attachments });
  send("Одна картинка", pictures(1, 1), "Рассвет у пекарни");
  send("Две", pictures(2, 2));
  send("Три", pictures(4, 3));
  send("Пять", pictures(7, 5));
  send("Десять", pictures(12, 10));
  send("Очень широкая", [writer.picture(30, 2400, 300)]);
  send("Очень высокая", [writer.picture(31, 300, 2400)]);
  // Drops the size and keeps the rest, so the drawing is still 1200 by 800 but its attachment does
  // not say so.
  const { width: _width, height: _height, ...unsized } = writer.picture(32);
  send("Без размера", [unsized]);
  // rest is spread last so that it can override the defaults, as clip does when it turns FILE into
  // MEDIA and adds a size.
  const file = (
    name: string,
    extension: string,
    content: Attachment["content"],
    rest: Partial<Attachment> = {},
  ) => writer.file({ type: "FILE", name, extension, content, ...rest });
  const clip = { type: "MEDIA", width: 480, height: 270 } as const;
  send("Видео", [file("прыжок", "mp4", sample("clip.mp4"), clip)]);
  send("Звук", [file("песня пекаря", "wav", playTune(20))]);
  send("Голосовое сообщение", [voiceNote(now - DAY, seeding.id("gallery voice"))]);
  send("Круглое видео", [roundVideo(now - DAY, seeding.id("gallery round"))]);
  send("Документ PDF", [file("меню", "pdf", sample("menu.pdf"))]);
  send("Файл без расширения", [file("README", "", textFile("Сначала помойте руки.\n"))]);
  send("Визитка человека", [file("Марфа", "vcf", sample("person.vcf"))]);
  send("Визитка места", [file("Колосок", "vcf", sample("place.vcf"))]);
  const text = textFile("Пропуск действует сутки.\n");
  // Expires six hours after now, while the next one expired an hour before it, so the pair shows
  // both states at the moment of seeding.
  send("Временный файл", [file("пропуск", "txt", text, { expiresAt: now + 6 * HOUR })]);
  send("Срок файла вышел", [file("старый пропуск", "txt", text, { expiresAt: now - HOUR })]);
  send("Файл ещё загружается", [file("фильм", "mp4", sample("clip.mp4"), { uploadStatus: "UPLOADING" })]);
  send("Файл не загрузился", [file("архив", "zip", text, { uploadStatus: "FAILED" })]);
  // Without a media address the stickers are left out, and they are the last samples of this
  // function.
  if (!world.mediaUrl) return;
  for (const format of ["WEBP", "WEBM"]) {
    const all = [...world.stickerPacks.values()].flatMap(({ stickers }) => stickers);
    // Takes the first sticker of the format across all packs; a format that no pack has is
    // skipped.
    const sticker = all.find((other) => other.format === format);
    if (sticker) writer.show(`Стикер ${format}`, { extras: { sticker: stickerView(world, sticker) } });
  }
}

function writeCards(writer: GalleryWriter): void {
  const { bot, seeding } = writer;
  const { now, world } = seeding;
  const card = (value: Json) => writeBlock("qlo-card", value);
  const map = writer.picture(40, 1200, 800);
  CARDS.forEach((value, index) => {
    // A timer gets an end two hours after now, whatever its own value, so that it is still
    // running. The blocks are copied, which leaves CARDS unchanged.
    const blocks = (value.blocks as Json[]).map((block) =>
      block.t === "timer" ? { ...block, until: now + 2 * HOUR } : block,
    );
    // The second card alone carries the picture, a copy of the attachment under another name.
    const attachments = index === 1 ? [{ ...map, name: "карта" }] : [];
    writer.show(
      `Карточка ${index + 1}`,
      { type: "digital_message", text: card({ ...value, blocks }), attachments },
      bot,
    );
  });
  const personal = writer.show(
    "Карточка, на которую каждый отвечает сам",
    { type: "digital_message", text: card(PERSONAL_CARD) },
    bot,
  );
  // The answer refers to the card by id, here and in repliedId, so the card has to be written
  // first.
  const answer = { v: 1, msg: personal.id, id: "vote", f: { pie: "cherry" } };
  writer.put(
    { type: "digital_message_user_action", text: writeBlock("qlo-action", answer), repliedId: personal.id },
    writer.owner,
  );
  writer.show("Карточка из будущего", { type: "digital_message", text: card(TOO_NEW_CARD) }, bot);
  const web = `https://${world.webDomain}`;
  // The app message and the market card share this id, so both point at the same app.
  const appId = seeding.id("catalog menu");
  const share = {
    v: 1,
    name: "Меню дня",
    url: `${web}/apps/share/menu-of-the-day-2026`,
    app_global_id: appId,
  };
  writer.show("Приложение", writeBlock("qlo-app", { ...share, description: "Что сегодня в пекарне" }));
  const market = {
    v: 1,
    app_global_id: appId,
    name: "Меню дня",
    url: `${web}/market/${appId}`,
    author: "Кира",
  };
  writer.show("Карточка магазина", writeBlock("qlo-market-card", market));
  const doc = world.keys.get("doc-long")?.id;
  // The fingerprint is computed from the constant that the guide itself contains, so this citation
  // agrees with the document.
  writer.show("Цитата документа", citation(`qlo-doc:${doc}#hours:${fingerprint(HOURS_BLOCK)}`, HOURS_BLOCK));
  // The quoted price is 80 ₽, while the menu block of the guide has 95 ₽.
  writer.show("Цитата устарела", citation(`qlo-doc:${doc}#menu:00000000`, "Ржаной хлеб, 80 ₽"));
  writer.show("Документа больше нет", citation(`qlo-doc:${seeding.id("gone")}#a:00000000`, "Старое правило"));
}

function writeRest(writer: GalleryWriter): void {
  writer.show("Неизвестный вид", { type: "telepathy", text: "Этого клиент ещё не умеет." });
  // An explicit null stays null; leaving the argument out would make Kira the author.
  writer.show("Без автора", "Сообщение сервиса.", null);
  writer.put("Все события:", writer.owner);
  const stream = {
    stream_id: writer.thread.placements[0]?.streamId,
    stream_name: "Разработка",
    status_name: "В работе",
  };
  // Data for the two events about streams: adding has the stream in new_data and null in old_data,
  // removing the other way round. Types not listed here are written with an empty object.
  const about: Record<string, Json> = {
    thread_stream_added: { activity_info: { old_data: null, new_data: stream } },
    thread_stream_removed: { activity_info: { old_data: stream, new_data: null } },
  };
  for (const [type, text] of EVENT_LINES) writer.put({ type, text, extras: about[type] ?? {} });
  writer.put("Звонки:", writer.owner);
  for (const call of galleryCalls(writer.seeding)) writer.put(call);
}
