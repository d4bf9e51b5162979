// @vitest-environment node
import type { ContextMenuParams } from "electron";
import { expect, test, vi } from "vitest";

vi.mock("electron", () => ({}));
const { buildContextMenuTemplate } = await import("./contextMenu.ts");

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

test.each<[string, Partial<ContextMenuParams>, string]>([
  ["nothing", {}, ""],
  ["a selection of blanks", { selectionText: " \n" }, ""],
  ["a video", { mediaType: "video", srcURL: "https://a.example/1" }, ""],
  ["a picture of a message", { mediaType: "image", srcURL: "blob:http://a" }, "copyImage saveImage"],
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
  const names = template.map(({ type, id, role, enabled }) =>
    type === "separator" ? "—" : enabled === false ? `(${role})` : (id ?? role),
  );
  expect(names.join(" ")).toBe(items);
});
