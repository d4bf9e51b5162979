/*
 * Holds the plain data from which the smaller demo streams are built, with the shape of a stream's
 * plan. Nothing runs here: seedStreams walks the list in order, hands plan and overrides to
 * makeStream and makes a thread of each talk. Keys tie the two together, since some streams get
 * special treatment by key and by a talk's place in the list.
 */
import type { Stream } from "../records.ts";
import type { Talk } from "./devTalks.ts";
import type { Emblem } from "./emblems.ts";

/**
 * What makeStream turns into a stream. Naming `users` also makes the stream private, even with an
 * empty list, because an array counts as true there.
 */
export interface StreamPlan {
  /**
   * Must be unique: a second stream with the same key would take over the first one's entry in
   * `world.keys`.
   */
  key: string;
  title: string;
  description: string;
  /**
   * Without one `avatarUrl` stays null.
   */
  emblem?: Emblem;
  /**
   * The key of a person; "owner" when absent.
   */
  owner?: string;
  admins?: string[];
  /** Everybody in the workspace when absent. */
  users?: string[];
  /**
   * The first four common statuses when absent, so a talk's status runs from 0 to 3 there.
   */
  statuses?: StatusPlan[];
}

/**
 * The place in the list becomes the status's position, and `off` is turned round into `enabled`.
 */
export type StatusPlan = [name: string, color: string, done?: boolean, off?: boolean];

/**
 * A talk's `status` is an index into the stream's statuses, and its lines read "key: text", where
 * the key must belong to a known person or seeding throws. Order counts: each later talk of a
 * stream ends 31 hours earlier, and seedStreams leaves the first talk of "sales" and the second of
 * "muted" unread. The third member is spread over the stream's defaults, as `isSystem` is for
 * "news".
 */
export const SMALL_STREAMS: [plan: StreamPlan, talks: Talk[], rest?: Partial<Stream>][] = [
  [
    {
      key: "finance",
      title: "Финансы",
      description: "Счета, выплаты, зарплаты. Только для своих.",
      emblem: "coins",
      admins: ["nina"],
      users: ["owner", "nina", "admin"],
    },
    [
      {
        title: "Выплаты пекарням за месяц",
        status: 1,
        lines: ["nina: Реестр готов, 18 пекарен, сверила дважды.", "owner: Подписано, можно отправлять."],
      },
      {
        title: "Бюджет на осень",
        status: 0,
        lines: ["nina: Черновик в документах. Главный вопрос: второй склад или ещё один разработчик?"],
      },
    ],
  ],
  [
    {
      key: "news",
      title: "Новости",
      description: "Важное для всех. Пишут администраторы.",
      emblem: "horn",
      owner: "admin",
    },
    [
      {
        title: "Мы выросли: 300 пекарен",
        status: 3,
        lines: [
          "admin: Сегодня к нам присоединилась трёхсотая пекарня. Спасибо каждому!",
          "sofya: 🎉",
          "timur: Торт на кухне.",
        ],
      },
      {
        title: "Переезд офиса",
        status: 0,
        lines: ["admin: Переезжаем двадцатого. Коробки раздадим в понедельник."],
      },
    ],
    { isSystem: true },
  ],
  [
    {
      key: "sales",
      title: "Продажи",
      description: "Новые пекарни и переговоры.",
      emblem: "people",
      owner: "mikhail",
      admins: ["owner"],
      users: ["mikhail", "owner", "olga", "lev", "emma"],
    },
    [
      {
        title: "Сеть «Хлеб да соль», 14 точек",
        status: 1,
        lines: [
          "lev: Встреча прошла хорошо, просят показать экран кухни вживую.",
          "olga: Могу поехать в среду.",
          "lev: Договорились на 11:00.",
        ],
      },
      {
        title: "Кофейня на Лесной",
        status: 0,
        lines: ["lev: Берут только круассаны, но каждый день по сотне."],
      },
      { title: "Фермерский рынок", status: 3, lines: ["mikhail: Договор подписан!", "owner: Отлично!"] },
    ],
  ],
  [
    {
      key: "design",
      title: "Дизайн",
      description: "Макеты, картинки, шрифты.",
      emblem: "brush",
      owner: "emma",
      admins: ["sofya"],
      users: ["emma", "sofya", "owner", "alina", "ilya", "yulia"],
    },
    [
      {
        title: "Иконки для кухни",
        status: 1,
        lines: [
          "emma: Двенадцать иконок готовы, тесто получилось смешным.",
          "yulia: Оставляем тесто!",
          "owner: Да, пусть улыбается.",
        ],
      },
      {
        title: "Цвет кнопки заказа",
        status: 2,
        lines: [
          "sofya: Оранжевый нажимают чаще зелёного, но ненамного.",
          "emma: Тогда берём тот, что лучше виден на солнце.",
        ],
      },
    ],
  ],
  [{ key: "empty", title: "Идеи", description: "Пока пусто: первая мысль ждёт автора.", owner: "owner" }, []],
  [
    {
      key: "archived",
      title: "Старый сайт",
      description: "Закрыт весной, храним для истории.",
      owner: "admin",
    },
    [{ title: "Перенос адресов", status: 3, lines: ["artyom: Все старые ссылки ведут на новый сайт."] }],
  ],
  [
    {
      key: "muted",
      title: "Курилка без дыма",
      description: "Обо всём, кроме работы.",
      emblem: "cat",
      owner: "stepan",
    },
    [
      {
        title: "Коты коллег",
        status: 0,
        lines: [
          "stepan: Наш сегодня помогал печатать. Отчёт переписываем.",
          "yulia: Передайте ему, что квартальный вышел лучше прошлого.",
        ],
      },
      {
        title: "Кто в субботу в горы?",
        status: 0,
        lines: ["zakhar: Выезжаем в семь, два места в машине.", "artyom: Занимаю одно!"],
      },
    ],
  ],
  [
    { key: "marked", title: "Кадры", description: "Отпуска, новички, дни рождения.", owner: "lidia" },
    [
      {
        title: "График отпусков",
        status: 1,
        lines: [
          "lidia: Отметьте, пожалуйста, даты до конца недели.",
          "pavel: Первая половина августа, если никто не против.",
        ],
      },
    ],
  ],
];
