/*
 * Reads, searches and changes an arrangement of apps as plain values, leaving the arrays it is
 * given untouched. Changes that move something take it out, insert it elsewhere and pass the
 * result through canonicalizeAppsLayout, which restores the rules that the steps in between may
 * break. Layouts that are read or about to be sent go through it too. A change that doesn't find
 * what it should act on gives back the very array it got.
 */
import { asRecord, asText, parseList } from "@/shared/lib/wire/fields";
import { normalizeWireId } from "@/shared/lib/wire/wireId";

interface Pinnable {
  /**
   * Either `true` or absent, never false; withPinned keeps it so.
   */
  pinned?: true;
}

interface AppsLayoutApp extends Pinnable {
  type: "app";
  /** Of the installation. */
  id: string;
}

/** Apps that stand together under a name. */
export interface AppsLayoutStack extends Pinnable {
  type: "stack";
  id: string;
  name: string;
  apps: readonly string[];
}

export type AppsLayoutItem = AppsLayoutApp | AppsLayoutStack;

/**
 * How the viewer has arranged his apps, as the service and the browser store it. Each app stands in it once, stacks hold
 * two apps at least, and what is pinned comes first.
 */
export type AppsLayout = readonly AppsLayoutItem[];

export interface AppsLayoutRef {
  kind: AppsLayoutItem["type"];
  id: string;
}

/**
 * Here only canPinMore looks at this limit. Pinning itself doesn't check it, so the caller has to
 * ask first.
 */
export const APPS_LAYOUT_MAX_PINNED = 9;
export const STACK_NAME_MAX_LENGTH = 40;
const ID_MAX_LENGTH = 64;

export const layoutItemRef = ({ type, id }: AppsLayoutItem): AppsLayoutRef => ({ kind: type, id });
/**
 * The type is part of the key, so an app and a stack with the same id stay apart.
 */
export const layoutItemKey = ({ type, id }: AppsLayoutItem) => `${type}:${id}`;

function withPinned<Item extends AppsLayoutItem>(item: Item, pinned: boolean): Item {
  // `false || undefined` gives undefined, so an item without the field counts as unpinned and
  // comes back as the same object.
  if (item.pinned === (pinned || undefined)) return item;
  const { pinned: _, ...rest } = item;
  return (pinned ? { ...rest, pinned } : rest) as Item;
}

const looseApp = (id: string): AppsLayoutApp => ({ type: "app", id });

// --- reading ---

export function locateApp(
  layout: AppsLayout,
  appId: string,
): { index: number; stack: AppsLayoutStack | null } | null {
  // The index is that of the top-level item: in "a (b c)", c gives 1 together with its stack.
  const index = layout.findIndex((item) =>
    item.type === "app" ? item.id === appId : item.apps.includes(appId),
  );
  const item = layout[index];
  return item ? { index, stack: item.type === "stack" ? item : null } : null;
}

export const findStack = (layout: AppsLayout, stackId: string): AppsLayoutStack | null =>
  layout.find((item) => item.type === "stack" && item.id === stackId) as AppsLayoutStack | null;

/** -1 for an app inside a stack. */
export const indexOfLayoutItem = (layout: AppsLayout, { kind, id }: AppsLayoutRef) =>
  layout.findIndex((item) => item.type === kind && item.id === id);

/**
 * An app inside a pinned stack gives false, as only the stack carries the pin.
 */
export const isLayoutItemPinned = (layout: AppsLayout, ref: AppsLayoutRef) =>
  layout[indexOfLayoutItem(layout, ref)]?.pinned === true;

/**
 * Counts items, not apps: a pinned stack takes one place, however many apps it holds.
 */
const countPinned = (layout: AppsLayout) => layout.filter(({ pinned }) => pinned).length;
export const canPinMore = (layout: AppsLayout) => countPinned(layout) < APPS_LAYOUT_MAX_PINNED;

export const appsOfLayout = (layout: AppsLayout): string[] =>
  layout.flatMap((item) => (item.type === "app" ? item.id : item.apps));

// --- its rules ---

export function canonicalizeAppsLayout(layout: AppsLayout): AppsLayout {
  const seen = new Set<string>();
  // Tests and notes an id in one go: `add` returns the set, so the right side is true. The set
  // spans loose apps and stacks alike, so the first place in the layout wins.
  const isFirst = (id: string) => !seen.has(id) && seen.add(id) !== undefined;
  const items = layout.flatMap((item): AppsLayoutItem[] => {
    if (item.type === "app") return isFirst(item.id) ? [item] : [];
    const apps = item.apps.filter(isFirst);
    const [only] = apps;
    if (only === undefined) return [];
    // A stack left with one app becomes that app and hands on its pin. In "a! (a b)" the second a
    // is dropped, which leaves "a! b".
    if (apps.length === 1) return [withPinned(looseApp(only), item.pinned === true)];
    return [apps.length === item.apps.length ? item : { ...item, apps }];
  });
  // Both groups keep their inner order. Repeats are settled before this, so an earlier copy wins
  // even over a later pinned one: "a b a!" gives "a b".
  return [...items.filter(({ pinned }) => pinned), ...items.filter(({ pinned }) => !pinned)];
}

/** From the service, or from what this browser has stored. */
export function parseAppsLayout(value: unknown): AppsLayout | null {
  // An array in which nothing is understood gives an empty layout; null is kept for a value that
  // is no array.
  return Array.isArray(value) ? canonicalizeAppsLayout(parseList(value, parseItem)) : null;
}

function parseItem(value: unknown): AppsLayoutItem | null {
  const wire = asRecord(value);
  const id = asText(wire?.id);
  if (!wire || !id) return null;
  const pinned = wire.pinned === true;
  // A loose app whose id can't be normalized keeps it as it came.
  if (wire.type === "app") return withPinned(looseApp(normalizeWireId(id) ?? id), pinned);
  if (wire.type !== "stack" || !Array.isArray(wire.apps)) return null;
  const name = (asText(wire.name) ?? "").slice(0, STACK_NAME_MAX_LENGTH);
  return withPinned({ type: "stack", id, name, apps: parseList(wire.apps, normalizeWireId) }, pinned);
}

const isSendable = (id: string) => id !== "" && id.length <= ID_MAX_LENGTH && !id.includes("\0");

/** One item that the service doesn't take would cost the user the whole change. */
export const sanitizeAppsLayoutForWrite = (layout: AppsLayout): AppsLayout =>
  canonicalizeAppsLayout(
    layout
      .filter(({ id }) => isSendable(id))
      .map((item) => {
        if (item.type === "app") return item;
        // Spreading splits the name by code points, so the cut can't halve a surrogate pair.
        const name = [...item.name.replaceAll("\0", "")].slice(0, STACK_NAME_MAX_LENGTH).join("");
        // This may leave a stack with one app or none, which is why canonicalizing comes last.
        return { ...item, name, apps: item.apps.filter(isSendable) };
      }),
  );

/** Without the apps that aren't installed any more, and with the new ones at the end. */
export function reconcileAppsLayout(layout: AppsLayout, installedIds: readonly string[]): AppsLayout {
  const installed = new Set(installedIds);
  const known = layout.flatMap((item): AppsLayoutItem[] => {
    if (item.type === "app") return installed.has(item.id) ? [item] : [];
    return [{ ...item, apps: item.apps.filter((id) => installed.has(id)) }];
  });
  // All installed ids are appended, and canonicalizing drops those that already stand further up.
  // For "a (b c) d" with d, x and b installed, "(b) d" is followed by "d x b", which gives "b d
  // x".
  return canonicalizeAppsLayout([...known, ...installedIds.map(looseApp)]);
}

// --- changes: what there is nothing to do for gives the same layout ---

const replaceAt = (layout: AppsLayout, index: number, items: readonly AppsLayoutItem[]): AppsLayout => [
  ...layout.slice(0, index),
  ...items,
  ...layout.slice(index + 1),
];

/**
 * An index past the end appends, Infinity included, because `slice` clamps it. A negative one
 * would count from the end, so it has to be 0 or more.
 */
const insertAt = <Item>(list: readonly Item[], index: number, item: Item): Item[] => [
  ...list.slice(0, index),
  item,
  ...list.slice(index),
];

/** What leaves a stack is no longer pinned. */
function removeFromAppsLayout(
  layout: AppsLayout,
  ref: AppsLayoutRef,
): { layout: AppsLayout; item: AppsLayoutItem | null } {
  const index = indexOfLayoutItem(layout, ref);
  const item = layout[index];
  if (item) return { layout: replaceAt(layout, index, []), item };
  const place = ref.kind === "app" ? locateApp(layout, ref.id) : null;
  if (!place?.stack) return { layout, item: null };
  // The stack may now hold one app or none. It stays in the list for the moment, so that places
  // still count, and the callers canonicalize after inserting.
  const apps = place.stack.apps.filter((id) => id !== ref.id);
  return {
    layout: replaceAt(layout, place.index, [{ ...place.stack, apps }]),
    item: looseApp(ref.id),
  };
}

/** `index` counts the item itself, where it stood before it. */
export function moveInAppsLayout(
  layout: AppsLayout,
  ref: AppsLayoutRef,
  index: number,
  pinned: boolean,
): AppsLayout {
  const from = indexOfLayoutItem(layout, ref);
  const { layout: rest, item } = removeFromAppsLayout(layout, ref);
  if (!item) return layout;
  // Removing an item that stood before the target shifts the target down by one: from 0 to 3
  // becomes 2. An app from inside a stack has `from` -1 and needs no shift, as its stack still
  // holds the place.
  const to = from >= 0 && from < index ? index - 1 : index;
  return canonicalizeAppsLayout(insertAt(rest, Math.max(0, to), withPinned(item, pinned)));
}

/**
 * The number of pinned items is also the place right behind the last of them.
 */
export const pinInAppsLayout = (layout: AppsLayout, ref: AppsLayoutRef) =>
  moveInAppsLayout(layout, ref, countPinned(layout), true);
/**
 * In "a! b! c" the count is 2; a stood before that, so it lands at 1, giving "b! a c".
 */
export const unpinInAppsLayout = (layout: AppsLayout, ref: AppsLayoutRef) =>
  moveInAppsLayout(layout, ref, countPinned(layout), false);

/** The app that was dropped on gives the new stack its place. */
export function mergeAppsIntoStack(
  layout: AppsLayout,
  draggedId: string,
  targetId: string,
  newStackId: string,
): AppsLayout {
  if (draggedId === targetId) return layout;
  const { layout: rest, item } = removeFromAppsLayout(layout, { kind: "app", id: draggedId });
  // Searched after the removal, which may have shifted the places. A target inside a stack isn't
  // found, and the layout then stays as it was.
  const index = indexOfLayoutItem(rest, { kind: "app", id: targetId });
  const target = rest[index];
  if (!item || !target) return layout;
  const stack: AppsLayoutStack = { type: "stack", id: newStackId, name: "", apps: [targetId, draggedId] };
  // The new stack takes its pin from the target, not from the dragged app: c dropped on b in "a b!
  // c" gives "(b c)! a".
  return canonicalizeAppsLayout(replaceAt(rest, index, [withPinned(stack, target.pinned === true)]));
}

/** `index` counts the app itself, where it stood before it in this stack. */
export function moveAppIntoStack(
  layout: AppsLayout,
  appId: string,
  stackId: string,
  index = Number.POSITIVE_INFINITY,
): AppsLayout {
  const from = findStack(layout, stackId)?.apps.indexOf(appId) ?? -1;
  const { layout: rest, item } = removeFromAppsLayout(layout, { kind: "app", id: appId });
  // Looked up again, because taking the app out of this very stack has put a new stack object in
  // `rest`; the earlier one would still list the app.
  const stack = findStack(rest, stackId);
  if (!item || !stack) return layout;
  const apps = insertAt(stack.apps, from >= 0 && from < index ? index - 1 : index, appId);
  return canonicalizeAppsLayout(replaceAt(rest, rest.indexOf(stack), [{ ...stack, apps }]));
}

export function takeOutOfStack(layout: AppsLayout, appId: string): AppsLayout {
  const place = locateApp(layout, appId);
  // The place after the stack: in "a (b c d) e" the stack is at 1, so c goes to 2, giving "a (b d)
  // c e".
  return place?.stack ? moveInAppsLayout(layout, { kind: "app", id: appId }, place.index + 1, false) : layout;
}

export function dissolveStack(layout: AppsLayout, stackId: string): AppsLayout {
  const stack = findStack(layout, stackId);
  if (!stack) return layout;
  // The apps come out unpinned, even from a pinned stack, so they end up below whatever is still
  // pinned.
  return canonicalizeAppsLayout(replaceAt(layout, layout.indexOf(stack), stack.apps.map(looseApp)));
}

/**
 * Undoes that. Apps that stand in another stack by now stay there, and nothing else moves.
 *
 * @param index Where it stood.
 */
export function restoreStack(layout: AppsLayout, stack: AppsLayoutStack, index: number): AppsLayout {
  // Only apps that stand loose are found here; those in another stack or gone from the layout give
  // -1.
  const apps = stack.apps.filter((id) => indexOfLayoutItem(layout, { kind: "app", id }) >= 0);
  if (apps.length < 2) return layout;
  // The type is checked first, so a stack that shares an id with one of the apps isn't removed.
  const rest = layout.filter(({ type, id }) => type === "stack" || !apps.includes(id));
  return canonicalizeAppsLayout(insertAt(rest, index, { ...stack, apps }));
}

export function renameStack(layout: AppsLayout, stackId: string, text: string): AppsLayout {
  const stack = findStack(layout, stackId);
  const name = text.trim().slice(0, STACK_NAME_MAX_LENGTH);
  if (!stack || stack.name === name) return layout;
  // A name touches none of the layout's rules, so there is nothing to canonicalize.
  return replaceAt(layout, layout.indexOf(stack), [{ ...stack, name }]);
}
