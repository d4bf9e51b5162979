import { expect, test } from "vitest";
import type { RelationEntry } from "@/features/relations/relationEntry";
import { graphPlaces, placeAround } from "./relationGraph";
import { relationPrefix, relationSideLabel, relationTitle } from "./relationTexts";

const place = (fields: Partial<RelationEntry>): RelationEntry => ({ id: "7", title: "Склад", ...fields });
const bakery = { id: "3", name: "Пекарня" };

test.each<[Partial<RelationEntry>, string, string, string]>([
  [{ kind: "stream_thread", stream: bakery }, "Склад", "~Пекарня", "Команда · Пекарня"],
  [{ kind: "stream_thread" }, "Склад", "~Команда", "Чат команды"],
  [{ kind: "thread", title: "" }, "Без названия", "", "Чат без команды"],
  [{ kind: "chat" }, "Склад", "Групповой чат", "Групповой чат"],
  [{ kind: "bridge_dialog", bridge: bakery }, "Склад", "Мост · Пекарня", "Мост · Пекарня"],
  [{ kind: "bridge_dialog" }, "Склад", "Диалог моста", "Диалог моста"],
  // The service may still tell under which number it is known outside.
  [{ kind: "stream_thread", accessible: false }, "Нет доступа", "", "Чат команды"],
  [{ channel: bakery }, "Склад", "#Пекарня", "Чат команды"],
  [{ stream: bakery }, "Склад", "~Пекарня", "Команда · Пекарня"],
])("a related place says what it is: %o", (fields, title, prefix, label) => {
  const relation = place(fields);
  expect([relationTitle(relation), relationPrefix(relation), relationSideLabel(relation)]).toEqual([
    title,
    prefix,
    label,
  ]);
});

test("each place stands in the graph once, and a chat without relations has none", () => {
  const places = graphPlaces("1", "", [place({ relationId: "a" }), place({ relationId: "b" })]);
  expect(places.map(({ label }) => label)).toEqual(["Чат", "Склад"]);
  expect(graphPlaces("1", "Почта", [place({ id: "1" })])).toEqual([]);
});

test.each([
  [3, 264, [-90, 30, 150]],
  [8, 356.5, [-90, -45, 0, 45, 90, 135, 180, -135]],
])("%i places stand around the chat without touching", (count, radius, angles) => {
  const [middle, ...others] = placeAround(count + 1);
  expect(middle).toEqual({ x: -110, y: -25 });
  const centres = others.map(({ x, y }) => [x + 110, y + 25] as const);
  for (const [x, y] of centres) expect(Math.hypot(x, y)).toBeCloseTo(radius, 0);
  expect(centres.map(([x, y]) => Math.round((Math.atan2(y, x) * 180) / Math.PI))).toEqual(angles);
});
