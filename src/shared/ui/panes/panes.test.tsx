/*
 * Drives useSplitPane through a small component with real DOM events, checking the drawn width,
 * the body's class and localStorage. The faked layout is 1000 wide and starts at x = 100, so a
 * pointer's clientX minus 100 is the width it asks for.
 */
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { showOnTestPage } from "../showOnTestPage";
import { useSplitPane } from "./useSplitPane";

/**
 * An unknown width (NaN or 0) sets no upper limit. At 1000 the range is 280 to 640. It stands
 * outside the component because the hook fits the layout again whenever this function changes.
 */
const clamp = (wanted: number, layoutWidth: number) =>
  Math.max(280, Math.min(wanted, (layoutWidth || Number.POSITIVE_INFINITY) - 360));

function Panes() {
  const pane = useSplitPane({
    bodyDragClass: "resize-dragging",
    storageKey: "list",
    legacyStorageKeys: ["oldList"],
    defaultWidth: 320,
    minWidth: 280,
    handleWidth: 8,
    clamp,
  });
  return (
    <div ref={pane.layoutRef}>
      <output>{pane.widthPx}</output>
      {/* biome-ignore lint/a11y/useSemanticElements: a line can't be dragged */}
      <div
        role="separator"
        aria-valuenow={pane.ariaValues.valueNow}
        aria-valuemax={pane.ariaValues.valueMax}
        onKeyDown={pane.keyboardHandler}
        {...pane.handleProps}
      />
    </div>
  );
}

beforeEach(() => {
  vi.spyOn(Element.prototype, "getBoundingClientRect").mockReturnValue(new DOMRect(100, 0, 1000, 500));
});

async function showPanes() {
  const { host } = await showOnTestPage(<Panes />);
  const handle = host.querySelector("[role=separator]");
  return {
    width: () => Number(host.querySelector("output")?.textContent),
    key: (key: string) =>
      act(async () => handle?.dispatchEvent(new KeyboardEvent("keydown", { key, bubbles: true }))),
    // Goes to the window by default, where the hook listens once a drag has begun.
    pointer: (type: string, clientX: number, target: EventTarget | null = window) =>
      act(async () =>
        target?.dispatchEvent(new PointerEvent(type, { clientX, pointerId: 1, bubbles: true })),
      ),
    handle,
  };
}

test("a dragged width is kept for the next visit, a width set by key is not", async () => {
  // Only the legacy key is filled, so the first width has to come from there.
  localStorage.setItem("oldList", "400");
  const panes = await showPanes();
  expect(panes.width()).toBe(400);

  await panes.pointer("pointerdown", 550, panes.handle);
  expect([panes.width(), document.body.className]).toEqual([450, "resize-dragging"]);
  // Asks for 990 and is cut to 640. Nothing is stored until the drag ends.
  await panes.pointer("pointermove", 1090);
  expect([panes.width(), localStorage.getItem("list")]).toEqual([640, null]);
  // A cancelled pointer has no place of its own.
  await panes.pointer("pointercancel", 0);
  expect([panes.width(), localStorage.getItem("list"), document.body.className]).toEqual([640, "640", ""]);

  // Each key starts from the width the previous one left: 640 - 96 = 544, then 544 + 24 = 568.
  for (const [key, width] of [
    ["PageDown", 544],
    ["ArrowRight", 568],
    ["Home", 280],
    ["End", 640],
  ] as const) {
    await panes.key(key);
    expect(panes.width()).toBe(width);
  }
  await panes.key("ArrowLeft");
  expect(localStorage.getItem("list")).toBe("640");
});
