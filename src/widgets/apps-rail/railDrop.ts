import {
  type AppsLayout,
  type AppsLayoutRef,
  canPinMore,
  findStack,
  indexOfLayoutItem,
  isLayoutItemPinned,
  locateApp,
  mergeAppsIntoStack,
  moveAppIntoStack,
  moveInAppsLayout,
} from "@/entities/apps-layout/model";
import { pinLimitText, stackDisplayName } from "@/entities/apps-layout/useRailLayout";
import { translate } from "@/shared/lib/i18n/translate";

/** Where a dragged app or stack would land. A bar shows it beside the tile that is named with it. */
export type RailDropTarget =
  | { is: "insert"; index: number; pinned: boolean; barKey: string; barEdge: "top" | "bottom" }
  /** Two apps become a stack. */
  | { is: "merge"; appId: string }
  | { is: "into-stack"; stackId: string }
  | { is: "stack-insert"; stackId: string; index: number; barAppId: string; barEdge: "start" | "end" }
  | { is: "deny-pin" };

/** A tile of the rail as it stands on the page. */
export interface RailSlot {
  ref: AppsLayoutRef;
  /** In the whole layout. */
  index: number;
  top: number;
  bottom: number;
}

const EDGE_PX = 4;
/** What is over the middle of a tile falls into it, not beside it. */
const CORE = { from: 10, to: 34 };
const HALF_PX = 22;

const isSame = (a: AppsLayoutRef, b: AppsLayoutRef) => a.kind === b.kind && a.id === b.id;

/** `slots` are those of one zone, from above. */
export function railZoneDropTarget(
  layout: AppsLayout,
  dragged: AppsLayoutRef,
  y: number,
  slots: readonly RailSlot[],
  isPinnedZone: boolean,
): RailDropTarget | null {
  const insert = ({ ref, index }: RailSlot, barEdge: "top" | "bottom") => {
    const to = barEdge === "top" ? index : index + 1;
    const isPinned = isLayoutItemPinned(layout, dragged);
    if (isPinnedZone && !isPinned && !canPinMore(layout)) return { is: "deny-pin" } as const;
    const from = indexOfLayoutItem(layout, dragged);
    if (from >= 0 && isPinned === isPinnedZone && (to === from || to === from + 1)) return null;
    return {
      is: "insert",
      index: to,
      pinned: isPinnedZone,
      barKey: `${ref.kind}:${ref.id}`,
      barEdge,
    } as const;
  };

  for (const slot of slots) {
    if (y < slot.top - EDGE_PX) return insert(slot, "top");
    if (y > slot.bottom + EDGE_PX) continue;
    const depth = y - slot.top;
    const isOverCore = depth >= CORE.from && depth <= CORE.to;
    if (dragged.kind === "app" && isOverCore && !isSame(slot.ref, dragged)) {
      if (slot.ref.kind === "app") return { is: "merge", appId: slot.ref.id };
      const stack = findStack(layout, slot.ref.id);
      if (stack && !stack.apps.includes(dragged.id)) return { is: "into-stack", stackId: stack.id };
    }
    return insert(slot, depth < HALF_PX ? "top" : "bottom");
  }
  const last = slots.at(-1);
  return last ? insert(last, "bottom") : null;
}

/** An app in the panel of an open stack. */
export interface StackCell {
  appId: string;
  index: number;
  rect: Pick<DOMRect, "left" | "right" | "top" | "bottom" | "width">;
}

const SIDE_PX = 2;

export function stackPanelDropTarget(
  layout: AppsLayout,
  stackId: string,
  dragged: AppsLayoutRef,
  { x, y }: { x: number; y: number },
  cells: readonly StackCell[],
): RailDropTarget | null {
  const last = cells.at(-1);
  if (dragged.kind !== "app" || !last) return null;
  const cell = cells.find(
    ({ rect }) => y >= rect.top && y <= rect.bottom && x >= rect.left - SIDE_PX && x <= rect.right + SIDE_PX,
  );
  const { appId, index, rect } = cell ?? last;
  const isAfter = !cell || (x - rect.left) / Math.max(1, rect.width) >= 0.5;
  const to = isAfter ? index + 1 : index;
  const from = findStack(layout, stackId)?.apps.indexOf(dragged.id) ?? -1;
  if (from >= 0 && (to === from || to === from + 1)) return null;
  return { is: "stack-insert", stackId, index: to, barAppId: appId, barEdge: isAfter ? "end" : "start" };
}

export function applyRailDrop(
  layout: AppsLayout,
  dragged: AppsLayoutRef,
  target: RailDropTarget,
  newStackId: string,
): AppsLayout {
  switch (target.is) {
    case "insert":
      return moveInAppsLayout(layout, dragged, target.index, target.pinned);
    case "merge":
      return mergeAppsIntoStack(layout, dragged.id, target.appId, newStackId);
    case "into-stack":
      return moveAppIntoStack(layout, dragged.id, target.stackId);
    case "stack-insert":
      return moveAppIntoStack(layout, dragged.id, target.stackId, target.index);
    case "deny-pin":
      return layout;
  }
}

/** What letting go would do; empty where one sees it. */
export function railDropHint(layout: AppsLayout, dragged: AppsLayoutRef, target: RailDropTarget): string {
  switch (target.is) {
    case "insert": {
      const isPinned = isLayoutItemPinned(layout, dragged);
      if (target.pinned !== isPinned) return target.pinned ? translate("Закрепить") : translate("Открепить");
      const stack = dragged.kind === "app" ? locateApp(layout, dragged.id)?.stack : null;
      return stack ? translate("Вынуть из «{{name}}»", { name: stackDisplayName(stack.name) }) : "";
    }
    case "merge":
      return translate("Новая стопка");
    case "into-stack": {
      const name = stackDisplayName(findStack(layout, target.stackId)?.name ?? "");
      return translate("В «{{name}}»", { name });
    }
    case "deny-pin":
      return pinLimitText();
    case "stack-insert":
      return "";
  }
}
