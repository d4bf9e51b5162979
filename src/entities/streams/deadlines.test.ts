import { expect, test } from "vitest";
import { deadlineLabel } from "./deadlines";

const now = new Date(2026, 1, 12, 15, 0).getTime();
const at = (month: number, day: number, hours = 23, minutes = 59, year = 2026) =>
  new Date(year, month - 1, day, hours, minutes).getTime();

test.each([
  [at(2, 12), "Сегодня", "today", "Дедлайн сегодня · 12.02.2026, 23:59"],
  [at(2, 12, 14, 5), "Сегодня, 14:05", "overdue", "Просрочен сегодня · 12.02.2026, 14:05"],
  [at(2, 10, 18, 0), "10 фев, 18:00", "overdue", "Просрочен на 2 дня · 10.02.2026, 18:00"],
  [at(2, 13, 9, 0), "Завтра, 09:00", "soon", "Дедлайн завтра · 13.02.2026, 09:00"],
  [at(2, 15, 9, 0), "15 фев", "soon", "Через 3 дня · 15.02.2026, 09:00"],
  [at(5, 5, 9, 0, 2027), "5 мая 2027", "default", "Через 447 дней · 05.05.2027, 09:00"],
])("a deadline says how near it is: %#", (deadline, label, tone, title) => {
  expect(deadlineLabel(deadline, now)).toEqual({ label, tone, title });
});

test("what is done is never late", () => {
  expect(deadlineLabel(at(2, 1), now, { isDone: true })).toMatchObject({ label: "1 фев", tone: "default" });
});
