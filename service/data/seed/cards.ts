/*
 * Holds sample cards as plain data, each with a version, usually an app name, and a list of blocks
 * told apart by t. The three in CARDS are a report to read, a delivery to follow and an order form
 * to fill in. Because they are typed only as Json, the compiler won't notice a misspelt block or
 * field. Shares are written from 0 to 1, as in 0.86 beside "86 %", and the poll's 0.6 and 0.4
 * agree with its notes of 3 and 2 votes. A preset value has to match one of the block's options,
 * as "kolosok" and "candles" do.
 */
import type { Json } from "../records.ts";

/** Three cards that together hold every kind of block. */
export const CARDS: Json[] = [
  {
    v: 1,
    app: { name: "Сводка дня" },
    rev: 3,
    blocks: [
      { t: "header", text: "Сегодня в пекарнях", icon: "chart" },
      { t: "text", text: "Заказов больше, чем вчера." },
      { t: "note", text: "Две пекарни закрываются раньше.", tint: "warning", icon: "warning" },
      {
        t: "stats",
        items: [
          { value: "412", label: "заказов", delta: "+8 %", tint: "success" },
          { value: "6", label: "жалоб", delta: "−2" },
        ],
      },
      {
        t: "chart",
        values: [32, 48, 41, 66, 72, 58, 90],
        kind: "bars",
        labels: ["пн", "вт", "ср", "чт", "пт", "сб", "вс"],
        text: "Заказы за неделю",
      },
      { t: "progress", value: 0.72, text: "План на день", tint: "accent" },
      {
        t: "kv",
        rows: [
          ["Лучшая пекарня", "Колосок"],
          ["Средний чек", "640 ₽"],
        ],
      },
      {
        t: "table",
        cols: ["Пекарня", "Заказы"],
        rows: [
          ["Колосок", "64"],
          ["Сдоба", "51"],
        ],
      },
      { t: "divider" },
      { t: "chips", items: [{ text: "хлеб", tint: "accent" }, { text: "сладкое" }] },
      { t: "gauge", value: 0.86, text: "86 %", caption: "Вовремя" },
      { t: "code", text: "orders = 412", lang: "python" },
      {
        t: "actions",
        items: [{ title: "Открыть отчёт", url: "https://example.com/report", style: "primary" }],
      },
    ],
  },
  {
    v: 1,
    app: { name: "Доставка" },
    blocks: [
      { t: "header", text: "Заказ 1207 в пути", icon: "truck" },
      {
        t: "steps",
        items: [
          { title: "Принят", state: "done" },
          { title: "В печи", subtitle: "Готов через 10 минут", state: "current" },
          { title: "У курьера", state: "todo" },
        ],
      },
      { t: "people", items: [{ name: "Тимур", note: "Курьер" }] },
      { t: "rating", value: 4, max: 5, id: "stars" },
      { t: "timer", until: 0, text: "До выдачи" },
      { t: "image", att: "карта", aspect: 1.5 },
      { t: "anim", ref: "@confetti", trigger: "tap" },
      {
        t: "list",
        items: [
          { id: "bread", title: "Ржаной хлеб", trailing: "95 ₽", icon: "box" },
          { id: "pie", title: "Пирог с вишней", trailing: "420 ₽", selected: true },
        ],
      },
      {
        t: "poll",
        items: [
          { id: "yes", title: "Звонить у двери", value: 0.6, note: "3" },
          { id: "no", title: "Оставить у двери", value: 0.4, note: "2" },
        ],
      },
    ],
  },
  {
    v: 1,
    app: { name: "Новый заказ" },
    blocks: [
      { t: "header", text: "Заказ на праздник", icon: "cart" },
      { t: "input", id: "name", title: "На чьё имя", placeholder: "Имя" },
      {
        t: "select",
        id: "bakery",
        title: "Пекарня",
        value: "kolosok",
        options: [
          { value: "kolosok", title: "Колосок" },
          { value: "sdoba", title: "Сдоба" },
        ],
      },
      {
        t: "choice",
        id: "size",
        title: "Размер",
        options: [
          { value: "s", title: "Маленький" },
          { value: "l", title: "Большой" },
        ],
      },
      {
        t: "checklist",
        id: "extras",
        title: "Добавить",
        values: ["candles"],
        options: [
          { value: "candles", title: "Свечи" },
          { value: "card", title: "Открытку" },
        ],
      },
      { t: "slider", id: "sweet", title: "Сладость", min: 0, max: 10, step: 1, value: 6 },
      { t: "stepper", id: "count", title: "Сколько", min: 1, max: 12, step: 1, value: 2, suffix: "шт." },
      { t: "date", id: "day", title: "Когда", time: true },
      { t: "toggle", id: "gift", title: "Упаковать в подарок", value: true },
      {
        t: "actions",
        items: [
          { id: "order", title: "Заказать", style: "primary", submit: true },
          { id: "cancel", title: "Отменить", style: "destructive", confirm: "Отменить заказ?" },
        ],
      },
    ],
  },
];

/**
 * The only card here with state set to "user". Its question stands in the header, so the choice
 * itself has no title. An option's value, such as "cherry", is separate from the title people
 * read, so a title can be reworded without changing the value. The button carries submit and an id
 * instead of a url, like the order button in CARDS and unlike the report's link.
 */
export const PERSONAL_CARD: Json = {
  v: 1,
  app: { name: "Опрос" },
  state: "user",
  blocks: [
    { t: "header", text: "Какой пирог вкуснее?", icon: "heart" },
    {
      t: "choice",
      id: "pie",
      options: [
        { value: "cherry", title: "Вишнёвый" },
        { value: "apple", title: "Яблочный" },
      ],
    },
    { t: "actions", items: [{ id: "vote", title: "Ответить", submit: true, style: "primary" }] },
  ],
};

/**
 * Differs from the other cards in two ways at once: its version is 2 where theirs is 1, and its
 * block kind, "hologram", appears in none of them. Both have to stay unknown for the card to
 * remain too new, so pick another version and kind if either comes into use. It also leaves out
 * the app's name.
 */
export const TOO_NEW_CARD: Json = { v: 2, blocks: [{ t: "hologram", text: "Из будущего" }] };
