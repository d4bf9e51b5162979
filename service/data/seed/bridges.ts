/*
 * Seeds four bridges with their dialogs: a mailbox, customer chats, the builder's talks and a
 * stopped bridge. Each part makes its bridge, opens dialogs in it, writes messages with computed
 * times and then settles the read marks, which depend on the messages already being there. Bridges
 * point to installations by the same names that the apps are seeded with, and both bridges and
 * dialogs are entered in world.keys. The helper bot has to be seeded earlier to become a member of
 * the customer chats.
 */
import { openBridge, openDialog } from "../changes/bridges.ts";
import type { AuthorRef, Bridge, BridgeDialog, Json, Message } from "../records.ts";
import { sample } from "../samples.ts";
import { drawScenery } from "../scenery.ts";
import { drawEmblem, type Emblem } from "./emblems.ts";
import { CHAIN, DRAFTS, type Letter, RECEIVED, SENT } from "./letters.ts";
import { DAY, HOUR, MINUTE, type Seeding } from "./seeding.ts";
import { BAKERIES, PROBLEMS } from "./supportTalks.ts";

/**
 * People are given by name. The key ties things together: it names the bridge, its emblem and the
 * installation behind it.
 */
interface Plan {
  key: string;
  name: string;
  description: string;
  emblem: Emblem;
  owner: string;
  admins?: string[];
  users?: string[];
}

/**
 * Opens a bridge for the installation of the same key. Fields in rest are spread last and replace
 * the ones worked out here; that is how the messenger gets its capabilities and the builder its
 * flag.
 */
function makeBridge(seeding: Seeding, plan: Plan, rest: Partial<Bridge> = {}): Bridge {
  const { world } = seeding;
  const id = seeding.id(`bridge ${plan.key}`);
  const pictureId = seeding.id(`emblem ${plan.key}`);
  world.avatars.set(pictureId, drawEmblem(seeding.of(`emblem ${plan.key}`).random, plan.emblem));
  // Members are the owner, then admins, then users, so admins needn't be repeated under users. The
  // empty default only satisfies the type, as plan.owner is always first.
  const [owner = "", ...people] = [plan.owner, ...(plan.admins ?? []), ...(plan.users ?? [])].map((key) =>
    seeding.person(key),
  );
  const bridge = openBridge(world, {
    id,
    name: plan.name,
    description: plan.description,

    avatarUrl: `/client-api/avatars/${pictureId}.svg`,
    installationId: seeding.id(`installation ${plan.key}`),
    ownerId: owner,
    adminIds: (plan.admins ?? []).map((key) => seeding.person(key)),
    userIds: [owner, ...people],
    ...rest,
  });
  world.keys.set(plan.key, { type: "bridge", id, path: `/bridges/${id}` });
  return bridge;
}

/** Dialogs are called "mail-1", "mail-2" … by tests, from the newest to the oldest. */
function makeDialog(
  seeding: Seeding,
  key: string,
  bridge: Bridge,
  title: string,
  given: Partial<Pick<BridgeDialog, "id" | "customData" | "link">> = {},
): BridgeDialog {
  const threadId = seeding.placeId(`thread ${key}`);
  // The dialog's id is its key unless given says otherwise: the mail passes "letter-1" while tests
  // still find it as "mail-1". The key leads to the thread's id, not to the dialog's.
  const dialog = openDialog(seeding.world, bridge, title, { id: key, threadId, ...given });
  seeding.world.keys.set(key, {
    type: "dialog",
    id: threadId,
    path: `/bridges/${bridge.id}/dialogs/${threadId}`,
  });
  return dialog;
}

const outsider = (bridge: Bridge, name: string, id: string): AuthorRef => ({
  kind: "bridge_user",
  id,
  name,
  bridgeId: bridge.id,
});

/** Everybody has read the dialog but for its last messages, and so have the people outside. */
function settle(seeding: Seeding, dialog: BridgeDialog, unread = 0): void {
  // Call it after the last write, since the marks are taken from the log's head: with unread 1 the
  // mark stops one short of it. The thread is dated by its first message, or by now if it has
  // none.
  const { log } = dialog.thread;
  dialog.thread.createdAt = log.all[0]?.createdAt ?? seeding.now;
  dialog.thread.readBefore = log.head - unread;
  dialog.peerRead = log.head;
}

// --- letters ---

const OFFICE = { name: "Каравай", address: "office@karavay.example.com" };

/**
 * Lines starting with "- " are gathered into one list after the paragraphs, wherever they stood:
 * "a", "- b", "c" gives the paragraphs a and c, then a list with b. With a picture the body is
 * wrapped in a coloured table.
 */
const html = (text: string[], picture: string | null) => {
  const items = text.filter((line) => line.startsWith("- ")).map((line) => `<li>${line.slice(2)}</li>`);
  const lines = text.filter((line) => !line.startsWith("- ")).map((line) => `<p>${line}</p>`);
  const body = `${lines.join("")}${items.length > 0 ? `<ul>${items.join("")}</ul>` : ""}`;
  if (!picture) return body;
  return (
    `<table width="100%" cellpadding="24" style="background:#fff6e9;border-radius:12px"><tr><td>` +
    `<img src="${picture}" width="400" alt="Утро в пекарне">${body}` +
    `<a href="https://example.com/more" style="color:#b4561f">Узнать больше</a></td></tr></table>`
  );
};

/**
 * Writes one letter into a dialog. A null sender means the letter goes out from the office: the
 * owner becomes its author and the two addresses change places.
 */
function writeLetter(
  seeding: Seeding,
  dialog: BridgeDialog,
  bridge: Bridge,
  at: number,
  letter: Pick<Letter, "text" | "subject" | "isColourful" | "hasFile"> & { sender: [string, string] | null },
): Message {
  const { world } = seeding;
  const { sender, text } = letter;
  // For outgoing letters the other side is known only by the dialog's title, so the address is a
  // general one.
  const outside = {
    name: sender?.[0] ?? dialog.thread.title ?? "",
    address: sender?.[1] ?? "guest@example.com",
  };
  const [from, to] = sender ? [outside, OFFICE] : [OFFICE, outside];
  const picture = world.mediaUrl ? `${world.mediaUrl}/gifs/3.gif` : "https://example.com/images/morning.jpg";
  // Short letters go as plain text: two paragraphs are joined by an empty line, three or more
  // become HTML, and a colourful one is HTML at any length.
  const isPlain = !letter.isColourful && text.length < 3;
  // The log's head is part of the name so that two letters of one dialog don't share a file id.
  const id = seeding.id(`letter file ${dialog.id} ${dialog.thread.log.head}`);
  const invoice = { id, type: "FILE", name: "Счёт", extension: "pdf", content: sample("menu.pdf") } as const;
  return seeding.write(
    dialog.thread,
    sender ? outsider(bridge, outside.name, outside.address) : seeding.user("owner"),
    at,
    {
      text: isPlain ? text.join("\n\n") : html(text, letter.isColourful ? picture : null),
      outside: {
        ...(isPlain ? {} : { format: "HTML" as const }),
        customData: {
          mail: {
            subject: letter.subject,
            from,
            to: [to],
            sent_at: at,
            ...(letter.isColourful ? { reply_to: [{ address: "no-reply@example.com", name: null }] } : {}),
            ...(letter.hasFile ? { cc: [{ address: "nina@karavay.example.com", name: "Нина" }] } : {}),
          },
        },
      },
      attachments: letter.hasFile ? [invoice] : [],
    },
  );
}

/**
 * The order decides the numbers in the keys. After the chain, which is "mail-1", the inbox takes 2
 * to 29, sent 30 to 38, drafts 39 and 40, the archive 41 to 51 and the trash 52 to 55. Changing a
 * count moves all later keys.
 */
const FOLDERS: [folder: string, count: number, letters: Letter[]][] = [
  ["INBOX", 28, RECEIVED],
  ["SENT", 9, SENT],
  ["DRAFTS", 2, DRAFTS],
  ["ARCHIVE", 11, RECEIVED],
  ["TRASH", 4, RECEIVED],
];

function seedMail(seeding: Seeding): void {
  const { now, random } = seeding;
  const bridge = makeBridge(seeding, {
    key: "mail",
    name: "Почта",
    description: "Ящик office@karavay.example.com",
    emblem: "letter",
    owner: "owner",
    admins: ["olga"],
    users: ["member"],
  });
  // Counted across all folders, so every call of open gets a fresh key.
  let number = 0;
  const open = (subject: string, name: string, folder: string) => {
    number += 1;
    const customData: Json = { mail: { subject, folder } };
    return makeDialog(seeding, `mail-${number}`, bridge, name, {
      customData,
      link: "none",
      id: `letter-${number}`,
    });
  };
  const chain = open("Фотографии для главной", "Пекарня «Калач»", "INBOX");
  // The office writes the even letters and the bakery the odd ones, five hours apart, the last of
  // them five hours ago. Only the first goes without "Re: ".
  CHAIN.forEach((text, index) => {
    writeLetter(seeding, chain, bridge, now - (CHAIN.length - index) * 5 * HOUR, {
      subject: `${index ? "Re: " : ""}Фотографии для главной`,
      text: [text],
      sender: index % 2 ? ["Пекарня «Калач»", "kalach@bakery.example.com"] : null,
    });
  });
  const photos = [1, 2, 3].map((number) => ({
    id: seeding.id(`bakery photo ${number}`),
    type: "MEDIA" as const,
    name: `утро ${number}`,
    extension: "png",
    width: 1200,
    height: 800,
    content: drawScenery(300 + number, 1200, 800),
  }));
  // Added to the message already in the log, so the photos belong to the last letter of the chain.
  chain.thread.log.newest()?.attachments.push(...photos);
  settle(seeding, chain, 1);

  for (const [folder, count, letters] of FOLDERS) {
    for (let index = 0; index < count; index += 1) {
      const letter = letters[index % letters.length];
      if (!letter) continue;
      const bakery = random.pick(BAKERIES);
      // A number is drawn on every call, even if the text has no {n}. Adding a line to a letter
      // therefore changes what is drawn for the letters after it. The bakery stays the same
      // throughout one letter.
      const fill = (text: string) =>
        text.replaceAll("{b}", bakery).replaceAll("{n}", String(random.between(11, 480)));
      const sender: [string, string] | null = letter.from ? [fill(letter.from[0]), letter.from[1]] : null;
      const subject = fill(letter.subject);
      const dialog = open(subject, sender?.[0] ?? `Пекарня «${bakery}»`, folder);
      // The inbox gets a letter a day from today, the archive starts 40 days back with six days
      // between, and the other folders start two days back with three between.
      const days = folder === "INBOX" ? index : folder === "ARCHIVE" ? 40 + index * 6 : 2 + index * 3;
      const at = now - days * DAY - random.between(20, 500) * MINUTE;
      writeLetter(seeding, dialog, bridge, at, { ...letter, subject, text: letter.text.map(fill), sender });
      settle(seeding, dialog, folder === "INBOX" && index < 4 ? 1 : 0);
    }
  }
}

// --- talks ---

const NAMES = [
  "Марина",
  "Арсений",
  "Зоя",
  "Николай",
  "Света",
  "Георгий",
  "Лилия",
  "Пётр",
  "Вика",
  "Давид",
  "Алёна",
  "Руслан",
  "Инна",
  "Семён",
  "Диана",
  "Лука",
  "Майя",
  "Глафира",
  "Тихон",
  "Рада",
];

/**
 * Travels in a message's customData; seedMessenger puts it under every order to be confirmed.
 */
const ORDER_BUTTONS = [
  { id: "confirm", label: "Подтвердить", style: "primary" },
  { id: "later", label: "Перенести", style: "secondary" },
  { id: "cancel", label: "Отменить заказ", style: "danger" },
];

function seedMessenger(seeding: Seeding): void {
  const { now, random, world } = seeding;
  // Without the helper the bridge is still made, only with no bots in it.
  const helper = world.keys.get("helper")?.id;
  const bridge = makeBridge(
    seeding,
    {
      key: "messenger",
      name: "Покупатели",
      description: "Чаты с сайта и телефона",
      emblem: "speech",
      owner: "olga",
      admins: ["owner"],
      users: ["member", "denis", "ksenia", "timur"],
    },
    { capabilities: ["CALLS", "REPLIES"], bots: helper ? [{ id: helper, role: "USER" }] : [] },
  );
  NAMES.forEach((name, index) => {
    const problem = PROBLEMS[index % PROBLEMS.length];
    if (!problem) return;
    const dialog = makeDialog(seeding, `messenger-${index + 1}`, bridge, name, {
      // Only what isn't opened as a thread shows the buttons under its messages.
      link: index < 2 ? "linked" : index === 5 ? "none" : "possible",
      customData: index === 2 ? { buttons: [{ id: "call-me", label: "Перезвонить", style: "primary" }] } : {},
    });
    const peer = outsider(bridge, name, `outside-${dialog.id}`);
    // Gaps grow with the square of the index: the talks start 6, 23 and 74 minutes ago, and the
    // last one, index 19, more than four days ago.
    let at = now - (index * index * 17 + 6) * MINUTE;
    const lines = [problem.asks, ...problem.replies];
    lines.forEach((text, line) => {
      at += random.between(1, 4) * MINUTE;
      // The customer speaks first and staff answer on odd lines: the owner in every third talk,
      // denis in the others.
      const author = line % 2 ? seeding.user(index % 3 ? "denis" : "owner") : peer;
      seeding.write(dialog.thread, author, at, text);
    });
    // Talks 1, 6, 11 and 16 end with an order that has buttons. The sixth is also the one that
    // can't be opened as a thread.
    if (index % 5 === 0) {
      const text = `Заказ на ${random.between(2, 9)} круассанов к девяти утра. Всё верно?`;
      seeding.write(dialog.thread, peer, at + MINUTE, {
        text,
        outside: { customData: { buttons: ORDER_BUTTONS } },
      });
    }
    if (index === 3) {
      const id = seeding.id("outside picture");
      const content = drawScenery(77, 900, 600);
      const file = {
        id,
        type: "MEDIA",
        name: "витрина",
        extension: "png",
        width: 900,
        height: 600,
        content,
      } as const;
      seeding.write(dialog.thread, peer, at + 2 * MINUTE, { text: "Вот так сейчас", attachments: [file] });
    }
    // The first three talks have 1, 2 and 3 unread messages, the rest none.
    settle(seeding, dialog, index < 3 ? index + 1 : 0);
  });
}

const BUILDS: [title: string, lines: string[]][] = [
  [
    "Меню дня",
    [
      "Нужна страница, где пекарь утром отмечает, что сегодня в печи.",
      "Понял: список из двенадцати позиций и большая кнопка «Готово». Собрал первый вариант, посмотрите.",
      "Отлично! Можно добавить фотографии?",
      "Добавил. Фотографию можно снять прямо с телефона.",
    ],
  ],
  [
    "График смен",
    ["Хочу видеть, кто завтра на смене.", "Сделал таблицу на неделю. Имена можно перетаскивать между днями."],
  ],
  ["Счётчик муки", ["Считай, сколько мешков осталось, и предупреждай, когда меньше пяти."]],
];

function seedBuilder(seeding: Seeding): void {
  const { now } = seeding;
  const bridge = makeBridge(
    seeding,
    {
      key: "builder",
      name: "Билдер",
      description: "Собирает приложения по описанию",
      emblem: "blocks",
      owner: "owner",
    },
    { isBuilder: true },
  );
  // The owner asks and the app answers in turn, nine minutes apart, so a talk with a single line
  // still waits for its answer. Each next talk is three days older.
  BUILDS.forEach(([title, lines], index) => {
    const dialog = makeDialog(seeding, `builder-${index + 1}`, bridge, title);
    const app = outsider(bridge, "Билдер", "outside-builder");
    lines.forEach((text, line) => {
      const at = now - index * 3 * DAY - (lines.length - line) * 9 * MINUTE;
      seeding.write(dialog.thread, line % 2 ? app : seeding.user("owner"), at, text);
    });
    settle(seeding, dialog, index === 1 ? 1 : 0);
  });
}

/** The bridge's app has run out of tokens, so nothing gets through. */
function seedStopped(seeding: Seeding): void {
  // Matches the "stopped" installation, which is halted for insufficient funds. The talks are 6, 7
  // and 8 days old, each answered within the hour.
  const { now } = seeding;
  const bridge = makeBridge(seeding, {
    key: "stopped",
    name: "Поставщики",
    description: "Чат с мельницами и складами",
    emblem: "truck",
    owner: "admin",
    users: ["owner", "mikhail"],
  });
  ["Мельница «Жёрнов»", "Склад на Речной", "Дрожжи и Ко"].forEach((title, index) => {
    const dialog = makeDialog(seeding, `stopped-${index + 1}`, bridge, title);
    const peer = outsider(bridge, title, `outside-${dialog.id}`);
    seeding.write(
      dialog.thread,
      seeding.user("admin"),
      now - (index + 6) * DAY,
      "Добрый день! Ждать ли нам машину завтра?",
    );
    seeding.write(dialog.thread, peer, now - (index + 6) * DAY + HOUR, "Да, выедет в пять утра.");
    settle(seeding, dialog, index === 0 ? 1 : 0);
  });
}

/**
 * Each part works with a seeding of its own name, while all of them write to the world's keys.
 */
export function seedBridges(seeding: Seeding): void {
  seedMail(seeding.of("mail"));
  seedMessenger(seeding.of("messenger"));
  seedBuilder(seeding.of("builder"));
  seedStopped(seeding.of("stopped"));
}
