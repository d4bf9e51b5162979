import { expect, test } from "vitest";
import { searchSettings, sectionFromPath, settingsTitleForPath } from "./sections";

test.each([
  ["/profile", "profile", "Профиль"],
  ["/profile/notifications/", "notifications", "Уведомления"],
  ["/profile/wallet", "wallet", "Кошелёк"],
  ["/billing/", "wallet", "Кошелёк"],
  ["/billing/payments", "wallet", "История"],
  ["/billing/purchase/success", "wallet", "Пополнение"],
  ["/profile/nothing", undefined, undefined],
  ["/profile/app/more", undefined, undefined],
])("%s belongs to the section %s and is called %s", (path, id, title) => {
  expect(sectionFromPath(path)?.id).toBe(id);
  expect(settingsTitleForPath(path)).toBe(title);
});

const HERE = { isPhone: false, isDesktopApp: false };

test.each([
  ["звук", HERE, [], ["Звук новых сообщений", "Звук отправки сообщений"]],
  [" КОШЕЛ ", HERE, ["wallet"], []],
  ["хранить", HERE, [], []],
  ["хранить", { ...HERE, isDesktopApp: true }, [], ["Хранить медиа"]],
  ["горячие", { ...HERE, isPhone: true }, [], []],
  ["жирный", { ...HERE, isPhone: true }, [], []],
])("a search for «%s» with %o", (query, place, sections, rows) => {
  const found = searchSettings(query, (text) => text, place);
  expect(found.sections.map(({ id }) => id)).toEqual(sections);
  expect(found.rows.map(({ label }) => label)).toEqual(rows);
});
