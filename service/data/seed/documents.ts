/*
 * Puts four documents into a thread, among them a long guide, a plan with ten versions and one
 * with attachments. The guide is assembled from anchored blocks, so that a message can quote a
 * single block by its id. Each document is registered in world.keys under the path of the gallery,
 * so the gallery thread must have been created first.
 */
import type { Document, Thread } from "../records.ts";
import { textFile } from "../samples.ts";
import { drawScenery } from "../scenery.ts";
import { DAY, HOUR, type Seeding } from "./seeding.ts";

/**
 * The anchor before the text is what a citation ending in #hours or #menu points at.
 */
const block = (id: string, text: string) => `<a id="${id}"></a>\n${text}\n`;

/**
 * Shared with the gallery, which takes the fingerprint of this exact text for its citation; a
 * separate copy there could drift from the guide.
 */
export const HOURS_BLOCK = "Пекарня открыта **с 7:00 до 21:00**, в воскресенье до 18:00.";

const GUIDE = [
  "# Как мы запускаем новую пекарню\n",
  block(
    "intro",
    "Этот порядок проверен на трёхстах пекарнях. От первого звонка до первого заказа проходит **пять дней**.",
  ),
  "## День первый: знакомство\n",
  block("meeting", "1. Узнать, что пекут и сколько.\n2. Сфотографировать витрину.\n3. Записать часы работы."),
  block("hours", HOURS_BLOCK),
  // A quoted block ends where the next one begins.
  block("second-day", "## День второй: меню"),
  block(
    "menu",
    "| Товар | Цена | Вес |\n| --- | ---: | ---: |\n| Ржаной хлеб | 95 ₽ | 600 г |\n| Булочка с маком | 60 ₽ | 90 г |\n| Пирог с вишней | 420 ₽ | 900 г |",
  ),
  block("photos", "Фотографии снимаем утром, у окна. Вспышка превращает хлеб в кирпич."),
  "## День третий: кухня\n",
  block("kitchen", "- [x] Планшет на стене\n- [x] Принтер чеков\n- [ ] Звук нового заказа слышно у печи"),
  block("sound", "> Если пекарь не слышит заказ, заказа нет."),
  "## День четвёртый: пробные заказы\n",
  block(
    "trial",
    "Заказываем сами, с трёх разных адресов. Каждую ошибку записываем в чат пекарни и чиним в тот же день.",
  ),
  "## День пятый: открытие\n",
  block("opening", "Первые десять покупателей получают печенье. Это работает лучше любой рекламы."),
  "### Что проверить вечером\n",
  block("evening", "```text\nзаказы = выдано + отменено\nкасса  = карта + наличные\n```"),
].join("\n");

export function seedDocuments(seeding: Seeding, thread: Thread): void {
  const { now, world } = seeding;
  // Each text becomes a version, a day apart, the last one a day old: ten texts date from 10 days
  // ago to 1 day ago, with the three authors taking turns.
  const add = (key: string, title: string, texts: string[], attachments: Document["attachments"] = []) => {
    const id = seeding.id(`document ${key}`);
    const authors = ["member", "owner", "sofya"];
    thread.documents.push({
      id,
      versions: texts.map((text, index) => ({
        title,
        text,
        at: now - (texts.length - index) * DAY,
        author: seeding.user(authors[index % authors.length] ?? "owner"),
      })),
      attachments,
    });
    world.keys.set(key, { type: "document", id, path: `${world.keys.get("gallery")?.path}/documents/${id}` });
  };
  add("doc-long", "Запуск пекарни", [GUIDE]);
  const plan = Array.from({ length: 10 }, (_, index) => `${index + 1}. Пункт плана номер ${index + 1}`);
  // Version n holds the first n points: version 3 has points 1 to 3, and neighbouring versions
  // differ by one line.
  add(
    "doc-versions",
    "План на квартал",
    plan.map((_, index) => plan.slice(0, index + 1).join("\n")),
  );
  add(
    "doc-files",
    "Материалы для витрины",
    ["Фотография и список цен во вложениях."],
    [
      {
        id: seeding.id("doc picture"),
        type: "MEDIA",
        name: "витрина",
        extension: "png",
        width: 1200,
        height: 800,
        content: drawScenery(71, 1200, 800),
      },
      {
        id: seeding.id("doc prices"),
        type: "FILE",
        name: "цены",
        extension: "txt",
        content: textFile("Ржаной хлеб: 95\nБулочка с маком: 60\n"),
      },
    ],
  );
  add("doc-empty", "Пустая страница", [""]);
  thread.updatedAt = now - HOUR;
}
