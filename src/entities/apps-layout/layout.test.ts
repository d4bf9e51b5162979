/*
 * Checks the rules of the apps layout and the changes to it. Layouts are written as short strings,
 * which `read` turns into items and `write` turns back, so a single change fits in one table row.
 * The tests after the table cover undoing, naming, and layouts that are partly broken when they
 * are read or sent.
 */
import { expect, test } from "vitest";
import {
  type AppsLayout,
  canonicalizeAppsLayout,
  dissolveStack,
  findStack,
  mergeAppsIntoStack,
  moveAppIntoStack,
  moveInAppsLayout,
  parseAppsLayout,
  pinInAppsLayout,
  reconcileAppsLayout,
  renameStack,
  restoreStack,
  sanitizeAppsLayoutForWrite,
  takeOutOfStack,
  unpinInAppsLayout,
} from "./model";

/** "A! b (c d)! e": A and the stack are pinned. */
const read = (text: string): AppsLayout =>
  [...text.matchAll(/\(([^)]*)\)(!?)|(\w+)(!?)/g)].map(([, apps, isStackPinned, id = "", isPinned]) => ({
    ...(apps === undefined
      ? { type: "app", id }
      : { type: "stack", id: "s", name: "Склад", apps: apps.split(" ") }),
    ...((isStackPinned || isPinned) && { pinned: true }),
  }));
/**
 * Leaves out a stack's id and name, so the table compares only order, grouping and pins.
 */
const write = (layout: AppsLayout) =>
  layout
    .map((item) => (item.type === "app" ? item.id : `(${item.apps.join(" ")})`) + (item.pinned ? "!" : ""))
    .join(" ");

const app = (id: string) => ({ kind: "app", id }) as const;
const stack = { kind: "stack", id: "s" } as const;

// A row holds its title, the layout before, the change and the layout expected after. Indexes
// count the moved app's old place: moving a to 3 in "a b c d" means place 2 once a is gone, hence
// "b c a d".
test.each<[string, string, (layout: AppsLayout) => AppsLayout, string]>([
  ["an app stands once, and a stack of one is that app", "a! (a b)", canonicalizeAppsLayout, "a! b"],
  ["what is pinned comes first", "a (b c)! d!", canonicalizeAppsLayout, "(b c)! d! a"],
  ["apps come and go", "a (b c) d", (old) => reconcileAppsLayout(old, ["d", "x", "b"]), "b d x"],
  [
    "a moved app counts its old place",
    "a b c d",
    (old) => moveInAppsLayout(old, app("a"), 3, false),
    "b c a d",
  ],
  ["a stack is pinned last", "a! b (c d)", (old) => pinInAppsLayout(old, stack), "a! (c d)! b"],
  ["an app is pinned out of its stack", "a! (b c d)", (old) => pinInAppsLayout(old, app("c")), "a! c! (b d)"],
  ["an unpinned app is the first below", "a! b! c", (old) => unpinInAppsLayout(old, app("a")), "b! a c"],
  ["two apps become a stack", "a b! c", (old) => mergeAppsIntoStack(old, "c", "b", "s"), "(b c)! a"],
  ["nothing falls into itself", "a b", (old) => mergeAppsIntoStack(old, "a", "a", "s"), "a b"],
  ["nor onto an app in a stack", "a (b c)", (old) => mergeAppsIntoStack(old, "a", "b", "t"), "a (b c)"],
  ["an app goes into a stack", "a! (b c)", (old) => moveAppIntoStack(old, "a", "s", 1), "(b a c)"],
  ["an app moves within its stack", "(a b c)", (old) => moveAppIntoStack(old, "a", "s", 2), "(b a c)"],
  ["an app leaves its stack", "a (b c d) e", (old) => takeOutOfStack(old, "c"), "a (b d) c e"],
  ["a stack is taken apart", "(a b)! c", (old) => dissolveStack(old, "s"), "a b c"],
])("%s", (_, before, change, after) => {
  const layout = read(before);
  expect(write(change(layout))).toBe(after);
  // The layout passed in must read as before, since restoreStack is later given a stack from an
  // earlier layout.
  expect(write(layout)).toBe(before);
});

test("a stack that is put back takes its apps, and leaves what was arranged since", () => {
  const before = read("a! (b c d)! e f");
  const old = findStack(before, "s");
  // Taken apart, the stack leaves b, c and d loose and unpinned. Pinning f afterwards is the newer
  // change that the undo has to keep.
  const since = moveInAppsLayout(dissolveStack(before, "s"), app("f"), 1, true);
  expect(write(since)).toBe("a! f! b c d e");
  // Lifting out b, c and d leaves "a! f! e"; the stack then goes in at 1, with the pin it had.
  expect(old && write(restoreStack(since, old, 1))).toBe("a! (b c d)! f! e");
});

test("the name of a stack is kept short, and the same name changes nothing", () => {
  const layout = read("(a b)");
  // The leading space is trimmed before the cut; the other way round only 39 letters would remain.
  expect(renameStack(layout, "s", ` ${"я".repeat(50)}`)).toMatchObject([{ name: "я".repeat(40) }]);
  // `toBe` asks for the very same array, which lets a caller see by reference that nothing
  // changed.
  expect(renameStack(layout, "s", " Склад ")).toBe(layout);
});

test("a layout from elsewhere is read as far as it is understood, and sent as the service takes it", () => {
  const wire = [
    { type: "app", id: "A", pinned: "yes" },

    null,
    { type: "app" },
    { type: "app", id: "" },
    { type: "folder", id: "x" },
    { type: "stack", id: "s" },
    { type: "stack", id: "S", apps: ["B", 7, null, "c"], pinned: true },
  ];
  const layout = parseAppsLayout(wire);
  // Only `true` pins, so "yes" doesn't. The stack was last on the wire and comes first because it
  // is pinned. Ids of apps are normalized, while the stack keeps its "S".
  expect(layout).toEqual([
    { type: "stack", id: "S", name: "", apps: ["b", "7", "c"], pinned: true },
    { type: "app", id: "a" },
  ]);
  expect(parseAppsLayout({})).toBeNull();
  const broken: AppsLayout = [
    { type: "stack", id: "s", name: "Ск\0лад", apps: ["a", "b\0", "c"] },
    { type: "app", id: "x".repeat(65) },
  ];
  // Without "b\0" the stack still has two apps and survives. The loose app's id is one character
  // over the limit of 64, so it goes.
  expect(sanitizeAppsLayoutForWrite(broken)).toEqual([
    { type: "stack", id: "s", name: "Склад", apps: ["a", "c"] },
  ]);
});
