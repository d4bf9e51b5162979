/*
 * Seeds threads for special cases: one placed in two streams, one with a running call, one with a
 * guest, one in a stream the viewer doesn't belong to, one full of attachments, and one tied to
 * three others. Most go through a local helper that creates the thread, writes its lines, settles
 * it and marks it read. It has to run after the people, the streams and the threads it looks up by
 * key. A missing stream stops it with an error, while a missing thread to tie to is passed over.
 */
import { sharedAppOf, writeBlock } from "../fencedBlocks.ts";
import type { Relation, Stream, Thread } from "../records.ts";
import { textFile } from "../samples.ts";
import { drawScenery } from "../scenery.ts";
import { sideOf } from "../sides.ts";
import { seedRunningCall } from "./runningCall.ts";
import { DAY, HOUR, MINUTE, type Seeding } from "./seeding.ts";

/** Threads that are there for what they show: in two streams, tied to others, open to a guest, full of files. */
export function seedRoleThreads(seeding: Seeding): void {
  const { now, world } = seeding;
  // Goes from key to id to stream. The empty string stands in for an unknown key, so that both
  // failures end in the same error.
  const stream = (key: string): Stream => {
    const found = world.streams.get(world.keys.get(key)?.id ?? "");
    if (!found) throw new Error(`No stream ${key}`);
    return found;
  };
  const make = (
    key: string,
    title: string,
    streams: string[],
    people: string[],
    lines: [string, string][],
  ): Thread => {
    const thread = seeding.thread(key, {
      type: "STREAM_THREAD",
      title,
      createdAt: now - 5 * DAY,
      userIds: people.map((who) => seeding.person(who)),
      placements: streams.map((name, index) => ({
        streamId: stream(name).id,
        statusId: stream(name).statuses[1]?.id ?? null,
        position: 95 + index,
      })),
    });
    // Lines come 12 minutes apart, the first one 12 minutes after this moment. With no lines, as
    // for "tagged", updatedAt stays at four days ago at this point.
    let at = now - 4 * DAY;
    for (const [who, text] of lines) {
      at += 12 * MINUTE;
      seeding.write(thread, seeding.user(who), at, text);
    }
    thread.updatedAt = at;
    seeding.settle(thread);
    seeding.read(thread, people);
    return thread;
  };

  make(
    "shared",
    "Оплата по ссылке",
    ["dev", "support"],
    ["owner", "ilya", "olga"],
    [
      ["olga", "Пекарни просят ссылку на оплату, которую можно отправить сообщением."],
      ["ilya", "Сделаем. Кто напишет подсказку для пекарей?"],
      ["olga", "Беру. Чат лежит в обеих командах, так что никто не потеряется."],
    ],
  );
  const calling = make(
    "calling",
    "Разбор корзины голосом",
    ["dev"],
    ["owner", "ilya", "sofya", "kira"],
    [["ilya", "Проще показать, чем написать. Подключайтесь!"]],
  );
  // Needs the finished thread, so the call is added after its opening line is written and read.
  seedRunningCall(seeding, calling, ["ilya", "sofya", "kira"]);
  const related = make(
    "related",
    "Новый принтер для кухни",
    ["dev"],
    ["owner", "timur", "mikhail"],
    [
      ["timur", "Принтер привезут завтра, ставим в «Колоске»."],
      ["mikhail", "Драйвер готов."],
    ],
  );
  // The guest is seeded with a null role, so this thread includes somebody from outside the
  // workspace.
  make(
    "guestroom",
    "Вывеска для ярмарки",
    ["design"],
    ["emma", "owner", "guest"],
    [
      ["emma", "Глеб, добро пожаловать! Вот размеры: два метра на сорок сантиметров."],
      ["guest", "Спасибо! Пришлю набросок завтра утром."],
    ],
  );
  seedOwnVisit(seeding);
  seedTagged(seeding, make("tagged", "Всё для осенней витрины", ["dev"], ["owner", "kira", "emma"], []));
  // These threads come from elsewhere and may be absent; then only that tie is left out.
  const printer = world.threads.get(world.keys.get("dev-2")?.id ?? "");
  const plain = world.threads.get(world.keys.get("plain")?.id ?? "");
  if (printer) relate(seeding, related, printer);
  if (plain) relate(seeding, related, plain);
  const customer = world.threads.get(world.keys.get("messenger-1")?.id ?? "");
  if (customer) relate(seeding, related, customer);
}

/** A stream that the viewer isn't in, with one thread that he sees as a guest. */
function seedOwnVisit(seeding: Seeding): void {
  const { now, world } = seeding;
  const design = world.streams.get(world.keys.get("design")?.id ?? "");
  if (!design) return;
  const id = seeding.placeId("stream kitchen");
  const members = ["sofya", "emma", "timur"].map((key) => seeding.person(key));
  // Statuses are copied with new numbers, so the two streams don't share them. They are kept in a
  // variable because the thread below needs the id of the first.
  const statuses = design.statuses.map((status) => ({ ...status, id: world.nextNumber() }));
  // The spread copies only the top level. Lists and maps that are not replaced here would be the
  // very same objects as in design, and a change in one stream would show in the other.
  world.streams.set(id, {
    ...design,

    id,
    title: "Пробная кухня",
    description: "Рецепты до выхода в свет.",
    avatarUrl: null,
    isPrivate: true,
    position: 50,
    ownerId: members[0] ?? "",
    adminIds: [],
    userIds: members,
    statuses,
    fields: design.fields.map((field) => ({ ...field, id: world.nextNumber() })),
    savedFilters: [],
    inviteKeys: [],
    states: new Map(),
    pinnedThreads: new Map(),
    bots: [],
  });
  world.keys.set("kitchen", { type: "stream", id, stream_id: id, path: `/streams/${id}` });
  const visit = seeding.thread("visit", {
    type: "STREAM_THREAD",
    title: "Дегустация имбирного печенья",
    createdAt: now - 2 * DAY,
    userIds: [...members, seeding.person("owner")],
    placements: [{ streamId: id, statusId: statuses[0]?.id ?? null, position: 0 }],
  });
  seeding.write(visit, seeding.user("sofya"), now - 9 * HOUR, "Анна, нужен честный человек. Слишком остро?");
  seeding.write(
    visit,
    seeding.user("owner"),
    now - 8 * HOUR,
    "В самый раз! Только положите чуть больше мёда.",
  );
  seeding.write(visit, seeding.user("sofya"), now - 40 * MINUTE, "Вторая партия в печи, заходи к четырём.");
  seeding.settle(visit);
  seeding.read(visit, ["owner"], 1);
}

/** 20 links, 12 tags, 30 files and 3 apps. */
function seedTagged(seeding: Seeding, thread: Thread): void {
  const { now } = seeding;
  const tags = [
    "осень",
    "витрина",
    "тыква",
    "корица",
    "свет",
    "бумага",
    "цены",
    "фото",
    "вывеска",
    "кофе",
    "яблоки",
    "срочно",
  ];
  thread.tags = tags.map((tag) => ({ id: seeding.id(`tagged tag ${tag}`), tag }));
  // Times run on through the three loops: links from 60 to 41 hours ago, apps from 39 to 37, files
  // from 36 to 7. Other counts need other offsets to keep the messages in order.
  for (let index = 0; index < 20; index += 1) {
    const link = `https://example.com/autumn/${index + 1}`;
    const message = seeding.write(
      thread,
      seeding.user("emma"),
      now - (60 - index) * HOUR,
      `Пример ${index + 1}: ${link}`,
    );
    // The thread keeps its own list of links, each with the id of the message it came from, so the
    // message has to be written first.
    thread.links.push({ id: seeding.id(`tagged link ${index}`), link, messageId: message.id });
  }
  const web = `https://${seeding.world.webDomain}`;
  const apps = { menu: "Меню дня", flour: "Счётчик муки", shifts: "График смен" };
  Object.entries(apps).forEach(([key, name], index) => {
    const app = { v: 1, name, app_global_id: seeding.id(`catalog ${key}`) };
    // The third app goes in as a market card and the first two as app blocks, so the thread holds
    // both forms.
    const text =
      index === 2
        ? writeBlock("qlo-market-card", { ...app, url: `${web}/market/${app.app_global_id}` })
        : writeBlock("qlo-app", { ...app, url: `${web}/apps/share/autumn-window-2026-${index + 1}` });
    // The app is read back from the written message; if none is found there, the list of apps
    // stays as it was.
    const shared = sharedAppOf(seeding.write(thread, seeding.user("kira"), now - (39 - index) * HOUR, text));
    if (shared) thread.apps.push(shared);
  });
  for (let index = 0; index < 30; index += 1) {
    const id = seeding.id(`tagged file ${index}`);
    // Even indexes are pictures and odd ones text files, 15 of each. The picture's index also goes
    // into drawScenery, from 100 to 128.
    const isPicture = index % 2 === 0;
    seeding.write(thread, seeding.user("kira"), now - (36 - index) * HOUR, {
      attachments: [
        isPicture
          ? {
              id,
              type: "MEDIA",
              name: `витрина ${index + 1}`,
              extension: "png",
              width: 960,
              height: 640,
              content: drawScenery(100 + index, 960, 640),
            }
          : {
              id,
              type: "FILE",
              name: `смета ${index + 1}`,
              extension: "txt",
              content: textFile(`Смета ${index + 1}\n`),
            },
      ],
    });
  }
  seeding.settle(thread);
  seeding.read(thread, ["owner", "kira", "emma"]);
}

/** Ties two threads, with what was said in the first copied into the other. */
function relate(seeding: Seeding, from: Thread, to: Thread): void {
  const { now, world } = seeding;
  const relation: Relation = {
    id: seeding.id(`relation ${from.id} ${to.id}`),
    sides: [sideOf(from), sideOf(to)],
    createdAt: now - 4 * DAY,
  };
  // Stored before looking for a message, so two threads are tied even if the first is empty and
  // nothing can be copied.
  world.relations.set(relation.id, relation);
  const said = from.log.newest();
  if (!said) return;
  const place = { type: sideOf(from).type, thread_id: from.id, stream_id: from.placements[0]?.streamId };
  // The copy keeps the author and takes the time of the newest message in the other thread, or now
  // if that is empty. It goes only into the other thread, so repeated ties from one thread copy
  // the same message each time.
  seeding.write(to, said.author, to.log.newest()?.createdAt ?? now, {
    text: said.text,
    extras: { mirror: { message_id: said.id, place } },
  });
  seeding.settle(to);
  seeding.read(to, ["owner"]);
}
