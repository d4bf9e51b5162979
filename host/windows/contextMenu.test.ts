/*
 * Checks which entries a right click offers and where a clicked link leads. Electron is replaced
 * by a fake whose clipboard and menu leave what they were given in one shared object. The table
 * feeds clicks straight to the template builder, while the last test goes through the event
 * handler and reads that object back.
 */
import { EventEmitter } from "node:events";
import type { ContextMenuParams, MenuItemConstructorOptions, WebContents } from "electron";
import { expect, test, vi } from "vitest";

/**
 * The mock factory runs before ordinary statements of this module, so what it shares with the
 * tests has to be created just as early.
 */
const system = vi.hoisted(() => ({ copied: "", menu: [] as MenuItemConstructorOptions[] }));
vi.mock("electron", () => ({
  app: { isPackaged: true, getAppPath: () => "/nowhere" },
  clipboard: {
    writeText(text: string) {
      system.copied = text;
    },
  },
  Menu: {
    buildFromTemplate(menu: MenuItemConstructorOptions[]) {
      system.menu = menu;
      return { popup() {} };
    },
  },
}));
const { attachContextMenu, buildContextMenuTemplate } = await import("./contextMenu.ts");

const nothing = {
  mediaType: "none",
  srcURL: "",
  linkURL: "",
  selectionText: "",
  isEditable: false,
  editFlags: { canCut: true, canCopy: true, canPaste: false },
} as ContextMenuParams;
const noAction = () => {};
const actions = {
  copyImage: noAction,
  saveImage: noAction,
  copyImageAddress: noAction,
  openLink: noAction,
  copyLink: noAction,
};

// Blanks trim to an empty text and offer nothing. The capital HTTPS shows that the scheme is
// matched in any case.
test.each<[string, Partial<ContextMenuParams>, string]>([
  ["nothing", {}, ""],
  ["a selection of blanks", { selectionText: " \n" }, ""],
  ["a video", { mediaType: "video", srcURL: "https://a.example/1" }, ""],
  ["a picture of a message", { mediaType: "image", srcURL: "blob:http://a" }, "copyImage saveImage"],
  [
    "a picture that this computer keeps",
    { mediaType: "image", srcURL: "http://127.0.0.1:41730/__media/a" },
    "copyImage saveImage",
  ],
  [
    "a linked picture",
    { mediaType: "image", srcURL: "HTTPS://a.example/1.png", linkURL: "https://a.example" },
    "copyImage saveImage copyImageAddress — openLink copyLink",
  ],
  ["selected words", { selectionText: "слова" }, "copy"],
  [
    "a field with selected words",
    { isEditable: true, selectionText: "слова" },
    "cut copy (paste) — selectAll",
  ],
])("a right click on %s", (_what, click, items) => {
  const template = buildContextMenuTemplate({ ...nothing, ...click }, actions);
  // Writes a menu as one line: a disabled entry stands in brackets, so canPaste: false gives
  // "(paste)".
  const names = template.map(({ type, id, role, enabled }) =>
    type === "separator" ? "—" : enabled === false ? `(${role})` : (id ?? role),
  );
  expect(names.join(" ")).toBe(items);
});

// The second host merely begins with the text of the own origin, so its link must stay as it is.
test.each([
  ["http://127.0.0.1:41730/chats/5?message=7", "https://quillo.example/chats/5?message=7"],
  ["http://127.0.0.1:41730.elsewhere.example/", "http://127.0.0.1:41730.elsewhere.example/"],
])("the link %s is copied and opened as %s", (linkURL, link) => {
  const page = new EventEmitter();
  const opened = vi.fn();
  attachContextMenu(page as WebContents, opened);
  page.emit("context-menu", {}, { ...nothing, linkURL });
  // With only a link under the pointer the menu holds just its two entries, so running them all
  // both opens and copies.
  for (const { click } of system.menu) (click as () => void)();
  expect([system.copied, opened.mock.lastCall]).toEqual([link, [link]]);
});
