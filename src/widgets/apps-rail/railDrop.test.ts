import { expect, test } from "vitest";
import type { AppsLayout, AppsLayoutRef } from "@/entities/apps-layout/model";
import { applyRailDrop, railDropHint, railZoneDropTarget, stackPanelDropTarget } from "./railDrop";

const layout: AppsLayout = [
  { type: "app", id: "a", pinned: true },
  { type: "app", id: "b" },
  { type: "stack", id: "s", name: "Склад", apps: ["c", "d", "e"] },
  { type: "app", id: "f" },
];
const app = (id: string): AppsLayoutRef => ({ kind: "app", id });
const stack: AppsLayoutRef = { kind: "stack", id: "s" };

/** Tiles of 44 px with gaps of 8, the first one at 0. */
const slots = (first: number, last: number) =>
  layout.slice(first, last).map(({ type, id }, at) => ({
    ref: { kind: type, id },
    index: first + at,
    top: at * 52,
    bottom: at * 52 + 44,
  }));
const loose = slots(1, 4);

test.each([
  ["over the middle of an app", app("f"), 22, "merge b", "Новая стопка"],
  ["over the middle of a stack", app("f"), 74, "into-stack s", "В «Склад»"],
  ["over the stack that holds it", app("c"), 74, "insert 3", "Вынуть из «Склад»"],
  ["between two tiles", app("f"), 48, "insert 2", ""],
  ["at the upper edge of a tile", app("f"), 3, "insert 1", ""],
  ["below all", app("b"), 400, "insert 4", ""],
  ["a stack never falls into an app", stack, 20, "insert 1", ""],
  ["a pinned one among the others", app("a"), 48, "insert 2", "Открепить"],
  ["onto itself", app("f"), 126, null, null],
  ["right before itself", app("f"), 100, null, null],
])("what is dropped %s", (_, dragged, y, expected, hint) => {
  const target = railZoneDropTarget(layout, dragged, y, loose, false);
  const [kind, ...values] = target ? Object.values(target) : [null];
  expect(kind && `${kind} ${values[0]}`).toBe(expected);
  expect(target && railDropHint(layout, dragged, target)).toBe(hint);
});

test("the tenth app isn't pinned, but pinned ones change places", () => {
  const full: AppsLayout = [..."123456789"].map((id) => ({ type: "app", id, pinned: true }));
  const pinned = [...slots(0, 1)].map((slot) => ({ ...slot, ref: app("1") }));
  const all = [...full, ...layout.slice(1)];
  const target = railZoneDropTarget(all, app("b"), 2, pinned, true);
  expect(target).toEqual({ is: "deny-pin" });
  if (target) expect(applyRailDrop(all, app("b"), target, "new")).toBe(all);
  expect(railZoneDropTarget(all, app("5"), 2, pinned, true)).toMatchObject({ is: "insert", index: 0 });
});

test.each([
  ["on the right half of a cell", app("f"), { x: 60, y: 10 }, 1],
  ["on the left half of a cell", app("f"), { x: 90, y: 10 }, 1],
  ["beside all cells", app("f"), { x: 40, y: 200 }, 3],
  ["where it stands", app("c"), { x: 90, y: 10 }, null],
  ["a stack", stack, { x: 90, y: 10 }, null],
])("in the panel of a stack, %s", (_, dragged, pointer, index) => {
  const cells = ["c", "d", "e"].map((appId, at) => ({
    appId,
    index: at,
    rect: { left: at * 80, right: at * 80 + 80, top: 0, bottom: 90, width: 80 },
  }));
  const target = stackPanelDropTarget(layout, "s", dragged, pointer, cells);
  expect(target && "index" in target ? target.index : null).toBe(index);
});
