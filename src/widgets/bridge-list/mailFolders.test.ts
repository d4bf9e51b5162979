import { expect, test } from "vitest";
import { parseBridgeDialog } from "@/entities/bridges/records";
import { parseList } from "@/shared/lib/wire/fields";
import { countMailFolders, mailFolderLabel } from "./mailFolders";

test.each([
  [[], "Входящие 0/0"],
  [["SENT"], "Входящие 0/0, Отправленные 1/1"],
  [["Zeta", "trash", null, "Alpha", "inbox"], "Входящие 2/2, Корзина 1/1, Alpha 1/1, Zeta 1/1"],
])("letters from %j lie in %s", (folders, tabs) => {
  const letters = folders.map((folder, id) => ({ id, custom_data: { mail: { folder } } }));
  const dialogs = parseList(letters, parseBridgeDialog).map((dialog) => ({ ...dialog, unread: 1 }));
  const counted = countMailFolders(dialogs);
  expect(
    counted.map(({ folder, count, unread }) => `${mailFolderLabel(folder)} ${count}/${unread}`).join(", "),
  ).toBe(tabs);
});
