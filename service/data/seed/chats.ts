/*
 * Fills the workspace with the viewer's chats: private notes, two-person talks, groups and one
 * system chat per person. seedChats walks the PERSONAL and GROUPS tables, makes a thread for each
 * row, lets fill write its lines with spread-out times and then sets how far the participants have
 * read. The system chats come next, and settleRows runs last because it looks finished chats up by
 * key to pin, archive, mute and draft. Message times are counted back from seeding.now, so the
 * talks keep their age relative to that moment.
 */
import { WELCOME, WELCOME_TEXT } from "../newPerson.ts";
import type { Json, Thread } from "../records.ts";
import { threadState } from "../states.ts";
import { DAY, HOUR, MINUTE, type Seeding } from "./seeding.ts";

/**
 * A bare string is written by the person with the key "owner". In a pair, who is a person key that
 * seeding.user resolves, not a name to display.
 */
type Line = string | [who: string, text: string];

/** Two people's talks: a line alone is the viewer's, a pair names who speaks. */
const PERSONAL: { key: string; peer: string; ago: number; unread?: number; lines: Line[] }[] = [
  {
    key: "kira-chat",
    peer: "kira",
    ago: 6 * MINUTE,
    unread: 2,
    lines: [
      ["kira", "Привет! Как прошли выходные?"],
      "Привет! Ездили за город, пекли картошку в золе.",
      ["kira", "Звучит как отпуск. А у меня кот съел занавеску."],
      "Целиком?!",
      ["kira", "Он оставил кольца."],
      "Сильный характер 😄",
      ["kira", "Кстати, посмотри, пожалуйста, новую главную страницу, когда будет минутка."],
      "Посмотрела, очень нравится. Только кнопка заказа прячется под фотографией.",
      ["kira", "Точно! Подвину её выше."],
      ["kira", "Готово. И ещё: в пятницу дегустация у «Сдобы», идём?"],
    ],
  },
  {
    key: "boris-chat",
    peer: "admin",
    ago: 50 * MINUTE,
    lines: [
      ["admin", "Выпуск 4.2 переносим на четверг?"],
      "Да, пусть Софья спокойно всё проверит.",
      ["admin", "Тогда предупрежу пекарни."],
      "Спасибо! И про мост с почтой тоже напиши, они ждут.",
    ],
  },
  {
    key: "vera-chat",
    peer: "member",
    ago: 3 * HOUR,
    unread: 1,
    lines: [
      ["member", "Аллергены готовы, можно смотреть."],
      "Уже видела, стало гораздо понятнее.",
      ["member", "Тогда завтра включаю для всех. Если что, напиши до обеда."],
    ],
  },
  {
    key: "ilya-chat",
    peer: "ilya",
    ago: 22 * HOUR,
    lines: [["ilya", "Корзину починили. Причина смешная, расскажу за обедом."], "Теперь мне интересно!"],
  },
  {
    key: "olga-chat",
    peer: "olga",
    ago: 2 * DAY,
    lines: [
      "Отправила тебе список вопросов от «Колоска».",
      ["olga", "Вижу, отвечу до вечера."],
      ["olga", "Ответила на всё, кроме печи. Про печь надо звонить."],
    ],
  },
  {
    key: "stepan-chat",
    peer: "stepan",
    ago: 4 * DAY,
    lines: [
      ["stepan", "Фотографии из пекарни отличные. В шесть утра там настоящая сказка."],
      "Выбирай любые пять на главную.",
    ],
  },
  {
    key: "blocked-chat",
    peer: "blocked",
    ago: 40 * DAY,
    lines: [
      ["blocked", "Срочно нужны деньги до среды, выручай!"],
      ["blocked", "Почему молчишь?"],
    ],
  },
  { key: "blocker-chat", peer: "blocker", ago: 12 * DAY, lines: ["Жанна, доброе утро! Как дела с отчётом?"] },
];

/**
 * One row of GROUPS. People are given by key, and seedChats turns the keys into ids.
 */
interface GroupPlan {
  key: string;
  title: string | null;
  /**
   * An empty list stands for the first 25 people that everybody returns, as in the crowd chat.
   */
  people: string[];
  /**
   * Time between the last line and now; the earlier lines lie further back.
   */
  ago: number;
  /**
   * How many messages stay unread for the owner, zero when missing. The team chat has 3, and its
   * last three lines are all by others.
   */
  unread?: number;
  /**
   * A null or missing key gives the chat no roles at all, as in the plain chat, and admins is then
   * ignored.
   */
  owner?: string | null;
  admins?: string[];
  lines: [who: string, text: string][];
}

const GROUPS: GroupPlan[] = [
  {
    key: "team",
    title: "Команда",
    people: ["owner", "admin", "member", "kira", "ilya", "sofya", "timur", "emma"],
    owner: "owner",
    admins: ["admin"],
    ago: 14 * MINUTE,
    unread: 3,
    lines: [
      ["admin", "Доброе утро! Сегодня короткая встреча в 11:00."],
      ["ilya", "Буду. Есть что показать по корзине."],
      ["emma", "А у меня новые иконки для кухни."],
      ["owner", "Отлично, тогда начнём с иконок."],
      ["timur", "«Колосок» передал нам два пирога. Один уже под вопросом."],
      ["sofya", "Второй тоже."],
      ["kira", "Я просто проверяла качество 🥧"],
      ["admin", "Встреча переезжает поближе к пирогам."],
    ],
  },
  {
    key: "crowd",
    title: "Весь офис",
    people: [],
    owner: "lidia",
    admins: ["admin"],
    ago: 2 * HOUR,
    lines: [
      ["lidia", "Коллеги, в пятницу день рождения компании. Нам семь лет!"],
      ["stepan", "Музыка за мной."],
      ["olga", "Торт закажем у «Сдобы»?"],
      ["owner", "Конечно, и два без орехов."],
      ["lidia", "Записала. Начинаем в 17:00, приходите с хорошим настроением."],
    ],
  },
  {
    key: "plain",
    title: "Обеды",
    people: ["owner", "alina", "artyom", "pavel"],
    owner: null,
    ago: 5 * HOUR,
    lines: [
      ["alina", "Сегодня борщ или паста?"],
      ["artyom", "Борщ, на улице плюс пять."],
      ["owner", "Поддерживаю борщ."],
    ],
  },
  {
    key: "late",
    title: "Праздничная ярмарка",
    people: ["olga", "emma", "stepan", "owner"],
    owner: "olga",
    ago: 26 * HOUR,
    lines: [
      ["olga", "Место на площади забронировано."],
      ["stepan", "Нужны три стола и навес."],
      ["emma", "Вывеска будет в среду."],
      ["olga", "Анна, добро пожаловать! Нам очень нужна помощь с ценами."],
      ["owner", "Привет! Пришлю список до вечера."],
    ],
  },
  {
    key: "titleless",
    title: null,
    people: ["owner", "member", "timur"],
    owner: "member",
    ago: 3 * DAY,
    lines: [
      ["member", "Собрала нас троих, чтобы не шуметь в общем чате."],
      ["timur", "Тогда про подарок Борису: кофемолка?"],
      ["owner", "Идеально. Скидываемся до пятницы."],
    ],
  },
];

/**
 * Writes the lines in order with random pauses, so that the last one lands exactly ago before now.
 * With an ago of 60 minutes and pauses of 5, 2 and 8, the clock starts 75 minutes back and the
 * lines fall 70, 68 and 60 minutes ago.
 */
function fill(seeding: Seeding, thread: Thread, ago: number, lines: Line[]): void {
  const { now, random } = seeding;
  // All pauses are drawn before anything is written, because the start time needs their sum.
  const gaps = lines.map(() => random.between(1, 14) * MINUTE);
  let at = now - ago - gaps.reduce((sum, gap) => sum + gap, 0);
  lines.forEach((line, index) => {
    at += gaps[index] ?? 0;
    const [who, text] = typeof line === "string" ? ["owner", line] : line;
    seeding.write(thread, seeding.user(who), at, text);
  });
  // Here at is the time of the last line, or now - ago when there were no lines.
  thread.updatedAt = at;
  seeding.settle(thread);
}

/**
 * People must be in the world before this runs, since their keys are resolved through
 * seeding.person. Threads are created further back than their lines: personal talks start 120 days
 * ago, while the oldest one in PERSONAL ends 40 days ago.
 */
export function seedChats(seeding: Seeding): void {
  const { now } = seeding;
  const owner = seeding.person("owner");

  // The owner is the sole member, which makes this personal chat a place for notes to oneself.
  const notes = seeding.thread("notes", {
    type: "PERSONAL_CHAT",
    createdAt: now - 100 * DAY,
    userIds: [owner],
  });
  fill(seeding, notes, 30 * HOUR, [
    "Пароль от домофона: спросить у Лидии.",
    "Идея: карта пекарен, которые открываются раньше шести.",
    "Купить лампочки, тёплые, цоколь E27.",
  ]);
  seeding.read(notes, ["owner"]);

  for (const { key, peer, ago, unread = 0, lines } of PERSONAL) {
    const userIds = [owner, seeding.person(peer)];
    const chat = seeding.thread(key, { type: "PERSONAL_CHAT", createdAt: now - 120 * DAY, userIds });
    fill(seeding.of(key), chat, ago, lines);
    // The count leaves the newest messages unread: kira-chat has 2, matching the two lines by kira
    // at its end.
    seeding.read(chat, ["owner"], unread);
    // One own message is still unread on the other side.
    seeding.read(chat, [peer], key === "ilya-chat" ? 1 : 0);
  }

  for (const plan of GROUPS) {
    // The cap of 25 cannot cut off lidia, who owns the crowd chat, because everybody puts her
    // first.
    const people = plan.people.length > 0 ? plan.people : everybody(seeding).slice(0, 25);
    const userIds = people.map((key) => seeding.person(key));
    // Without an owner the roles are null rather than an empty set, so the plain chat has neither
    // owner nor admins.
    const roles = plan.owner
      ? {
          ownerId: seeding.person(plan.owner),
          adminIds: (plan.admins ?? []).map((key) => seeding.person(key)),
        }
      : null;
    const chat = seeding.thread(plan.key, {
      type: "GROUP_CHAT",
      title: plan.title,
      createdAt: now - 90 * DAY,
      userIds,
      roles,
    });
    fill(seeding.of(plan.key), chat, plan.ago, plan.lines);
    seeding.read(chat, ["owner"], plan.unread ?? 0);
    // At most 20 others are marked as having read the chat; in a crowd of 25 the rest get no mark
    // here.
    seeding.read(chat, people.filter((key) => key !== "owner").slice(0, 20));
    if (plan.key === "late") {
      // Index 3 is the fourth entry, where the plan greets the new member. The mark holds the
      // sequence just before it, so the greeting is the first message after the mark. A shorter
      // log sets nothing.
      const seen = chat.log.all[3];
      if (seen) chat.historyFrom.set(owner, { sequence: seen.sequence - 1, at: seen.createdAt });
    }
  }
  seedSystemChats(seeding);
  settleRows(seeding);
}

/** Members of the workspace, the viewer and his nearest colleagues first. */
function everybody({ world }: Seeding): string[] {
  // These three stay out of the crowd chat even if they hold a role in the workspace.
  const outside = ["suspended", "blocked", "blocker"];
  const members = [...world.people.values()].filter(
    ({ id, key }) => world.roles.has(id) && !outside.includes(key),
  );
  // Brings lidia to the front. The sort is stable, so the others keep the order of world.people.
  return members.map(({ key }) => key).sort((a, b) => Number(b === "lidia") - Number(a === "lidia"));
}

/**
 * The dedup_key joins category and title, so two notices alike in both share a key even when their
 * texts differ.
 */
const notice = (
  category: string,
  severity: string,
  title: string,
  actions: Json[] = [],
  data: Json = {},
): Json => ({
  system: { category, severity, title, actions, dedup_key: `${category}-${title}`, data },
});
const action = (id: string, label: string, url: string): Json => ({ id, label, url });

/**
 * Gives each person in world.people a chat, including those whom everybody leaves out. Someone
 * added after this call gets none from here.
 */
function seedSystemChats(seeding: Seeding): void {
  const { now, world } = seeding;
  for (const person of world.people.values()) {
    const isOwner = person.key === "owner";
    // The owner's chat has the plain name "system", the key by which seedFolders finds it.
    const name = isOwner ? "system" : `system ${person.key}`;
    const chat = seeding.thread(
      name,
      { type: "SYSTEM_CHAT", createdAt: now - 200 * DAY, userIds: [person.id] },
      isOwner,
    );
    const write = (ago: number, text: string, extras: Json) =>
      seeding.write(chat, null, now - ago, { type: "system_notification", text, extras });
    // The owner's welcome is 60 days old so that it precedes the notices, the oldest of which is 9
    // days old.
    write(isOwner ? 60 * DAY : 10 * MINUTE, WELCOME_TEXT, WELCOME);
    if (isOwner) writeNotices(seeding, write);
    seeding.settle(chat);
    // One message stays unread: the newest notice, about the offer to hand over an app.
    if (isOwner) seeding.read(chat, ["owner"], 1);
  }
}

/**
 * The calls run from the oldest notice to the newest, so the order of writing agrees with the
 * dates. A new notice belongs at the place its age gives it.
 */
function writeNotices(seeding: Seeding, write: (ago: number, text: string, extras: Json) => void): void {
  const rebuild = (state: string, failure: string | null): Json => ({
    installation_id: seeding.id("installation running"),
    image_rebuild_id: seeding.id(`rebuild ${state}`),
    kind: "PUBLISH",
    state,
    failure_code: failure,
  });
  write(
    9 * DAY,
    "Вход с нового устройства: Москва, браузер на компьютере. Если это не вы, завершите сеанс.",
    notice("SECURITY", "WARNING", "Новый вход", [action("profile", "Открыть профиль", "app://profile")]),
  );
  write(
    8 * DAY,
    "Токенов осталось на три дня. Пополните баланс, чтобы приложения не остановились.",
    notice("BILLING", "CRITICAL", "Баланс заканчивается", [
      action("pay", "Пополнить", "app://billing"),
      action("history", "История", "app://billing/history"),
    ]),
  );
  write(7 * DAY, "Номер телефона подтверждён.", notice("ACCOUNT", "INFO", "Номер подтверждён"));
  write(
    6 * DAY,
    "В субботу с 2:00 до 3:00 сервис может отвечать медленнее.",
    notice("OTHER", "WARNING", "Плановые работы", [
      action("more", "Подробнее", "https://example.com/status"),
    ]),
  );
  write(
    5 * DAY,
    "Приложение «Меню дня» обновляется.",
    notice("APPLICATION", "INFO", "Обновление началось", [], rebuild("IN_PROGRESS", null)),
  );
  // One hour after the start of the update: 5 days less an hour is 4 days and 23 hours ago.
  write(
    5 * DAY - HOUR,
    "Приложение «Меню дня» обновлено.",
    notice("APPLICATION", "INFO", "Обновление готово", [], rebuild("SUCCEEDED", null)),
  );
  write(
    3 * DAY,
    "Не удалось обновить приложение «Счётчик муки». Работает прежняя версия.",
    notice("APPLICATION", "CRITICAL", "Обновление не удалось", [], rebuild("FAILED", "BUILD_FAILED")),
  );
  write(
    9 * HOUR,
    "Борис предлагает передать вам приложение «График смен».",
    notice("APPLICATION", "INFO", "Предложение передачи", [], {
      offer_id: seeding.id("offer incoming pending"),
      event: "RECEIVED",
    }),
  );
}

/** Two pinned chats, an archived one, one muted for an hour, one with a draft. */
function settleRows(seeding: Seeding): void {
  const { now, world } = seeding;
  const owner = seeding.person("owner");
  // Throws on an unknown key, so renaming a chat in the tables stops the seeding instead of
  // silently leaving its row unsettled.
  const chat = (key: string) => {
    const thread = world.threads.get(world.keys.get(key)?.id ?? "");
    if (!thread) throw new Error(`No chat ${key}`);
    return thread;
  };
  // This replaces the owner's whole list of pins, so it has to run before seedFolders appends the
  // pins inside a folder. The team chat gets position 0, pinned 10 days ago, and the notes get
  // position 1, pinned 11 days ago.
  world.pins.set(
    owner,
    ["team", "notes"].map((key, position) => {
      const { id, type } = chat(key);
      return { itemType: type, itemId: id, folderId: null, at: now - (10 + position) * DAY, position };
    }),
  );
  // The last line of this chat is four days old, so archiving it three days ago leaves no message
  // newer than the archiving.
  threadState(chat("stepan-chat"), owner).archivedAt = now - 3 * DAY;
  // Counted forward, unlike the other times here, so the mute is still in force at the moment of
  // now.
  threadState(chat("plain"), owner).mutedUntil = now + HOUR;
  threadState(chat("olga-chat"), owner).draft = {
    text: "Про печь: могу позвонить сама, ",
    repliedId: null,
    quote: null,
    updatedAt: now - 5 * HOUR,
  };
}
