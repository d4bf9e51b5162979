import { afterEach, beforeEach, expect, test } from "vitest";
import { getIntlLocale, i18n, translate } from "./translate";

beforeEach(() => void i18n.changeLanguage("ru"));
afterEach(() => {
  i18n.removeTexts("en");
  void i18n.changeLanguage("ru");
});

test.each([
  ["{{count}} участник", { count: 1 }, "1 участник"],
  ["{{count}} участник", { count: 3 }, "3 участника"],
  ["{{count}} участник", { count: 0 }, "0 участников"],
  ["{{count}} непрочитанных сообщений", { count: 21 }, "21 непрочитанное сообщение"],
  ["{{price}} токен", { count: 5, price: "5,5" }, "5,5 токенов"],
  ["common.loading", undefined, "Загрузка..."],
  [
    "Готово. Ошибка: {{error}}",
    { error: "<b>&</b> {{count}} $t(Да)" },
    "Готово. Ошибка: <b>&</b> {{count}} $t(Да)",
  ],
  ["Выключить", { context: "autorenew" }, "Выключить"],
  ["Чат «{{title}}» удалён", { title: "«Колосок»: чек" }, "Чат «„Колосок“: чек» удалён"],
  ["«{{from}}» и «{{to}}»", { from: "Печь «Слойка»", to: "Дом" }, "«Печь „Слойка“» и «Дом»"],
])("in Russian %s with %j reads %s", (key, values, text) => {
  expect(translate(key, values)).toBe(text);
});

test("a language shows its own text first, then the Russian form, then the key", () => {
  i18n.addTexts("en", {
    Сохранить: "",
    Выключить: "Turn off",
    "Выключить|autorenew": "Cancel renewal",
    "{{count}} чат_one": "{{count}} chat",
    "{{count}} чат_other": "{{count}} chats",
    "{{count}} файл_zero": "no files",
  });
  void i18n.changeLanguage("en");
  expect(translate("{{count}} чат", { count: 21 })).toBe("21 chats");
  expect(translate("{{count}} файл", { count: 0 })).toBe("no files");
  expect(translate("{{count}} участник", { count: 21 })).toBe("21 участник");
  expect(translate("Выключить", { context: "autorenew" })).toBe("Cancel renewal");
  expect(translate("Выключить", { context: "sound" })).toBe("Turn off");
  expect(translate("Сохранить")).toBe("Сохранить");
  expect(translate("call.status.ringing")).toBe("Звоним…");
});

test("numbers and dates follow the language, and Russian where it is unknown", () => {
  void i18n.changeLanguage("ar");
  expect(getIntlLocale()).toBe("ar-u-hc-h23");
  void i18n.changeLanguage("de");
  expect(getIntlLocale()).toBe("ru-RU-u-hc-h23");
});
