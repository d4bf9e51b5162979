import { expect, test } from "vitest";
import { composerPlaceholder } from "./placeholder";

const ALONE = {
  isMobile: false,
  isEditing: false,
  channelCount: 0,
  customers: [],
  isForAll: false,
  teamName: null,
};

test.each([
  [{ customers: ["Света"] }, "Сообщение увидит и клиент «Света»"],
  [{ customers: ["Света"], isMobile: true }, "Увидит и клиент «Света»"],
  [{ customers: [null] }, "Сообщение увидят и клиенты"],
  [{ customers: ["Света", "Пётр"], isMobile: true }, "Увидят и клиенты"],
  [{ customers: ["Света"], teamName: "Дизайн" }, "Сообщение увидит команда «Дизайн»"],
  [{ customers: ["Света"], teamName: "Дизайн", isForAll: true }, "Сообщение увидит и клиент «Света»"],
  [{ customers: ["Света"], isEditing: true }, "Редактировать сообщение…"],
])("the empty field says who reads it: %j", (where, text) => {
  expect(composerPlaceholder({ ...ALONE, ...where })).toBe(text);
});
