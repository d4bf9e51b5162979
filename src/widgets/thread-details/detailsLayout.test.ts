import { expect, test } from "vitest";
import { detailsLayout } from "./detailsLayout";

const PANE = {
  isNarrow: false,
  isWide: true,
  isChatSidebarInline: true,
  detailsPinned: false,
  isMobile: false,
};
const NARROW_PANE = { isNarrow: true, isWide: false };
const SMALL_WINDOW = { isChatSidebarInline: false };
const PHONE = { isMobile: true, ...NARROW_PANE, ...SMALL_WINDOW };
const BY_PANE = { detailsInlineByContainer: true };

test.each([
  ["a chat in a wide window", "chat", {}, "column", "overlay"],
  ["a chat in a smaller window", "chat", SMALL_WINDOW, "overlay", "overlay"],
  ["a chat with pinned details", "chat", { ...SMALL_WINDOW, detailsPinned: true }, "column", "column"],
  ["a chat laid out by its pane", "chat", { ...BY_PANE, ...SMALL_WINDOW }, "column", "overlay"],
  ["the same in a narrow pane", "chat", { ...BY_PANE, ...NARROW_PANE }, "overlay", "overlay"],
  ["which no pin changes", "chat", { ...BY_PANE, ...NARROW_PANE, detailsPinned: true }, "overlay", "overlay"],
  ["a phone", "mobile", PHONE, "sheet", "sheet"],
  ["a wide drawer", "drawer", SMALL_WINDOW, "column", "none"],
  ["a narrow drawer", "drawer", NARROW_PANE, "overlay", "overlay"],
] as const)("details of %s", (_, surface, place, open, closed) => {
  const layout = (isOpen: boolean) => detailsLayout({ ...PANE, surface, ...place, isOpen });
  expect([layout(true), layout(false)]).toEqual([open, closed]);
});
