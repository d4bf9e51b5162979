import type { DragStartEvent } from "@dnd-kit/core";
import { type RefObject, useEffect, useEffectEvent, useRef, useState } from "react";
import type { AppsLayout, AppsLayoutRef } from "@/entities/apps-layout/model";
import {
  type RailDropTarget,
  type RailSlot,
  railZoneDropTarget,
  type StackCell,
  stackPanelDropTarget,
} from "./railDrop";

export interface RailDragItem {
  ref: AppsLayoutRef;
  from: "rail" | "panel";
}

export interface RailDrag {
  item: RailDragItem;
  target: RailDropTarget | null;
  /** The app has left the panel of its stack, which makes way. */
  isPanelAway: boolean;
}

interface Point {
  x: number;
  y: number;
}

/** How far beside the apps a drop still counts. */
const REACH = { right: 120, top: 8 };
const PANEL_MARGIN_PX = 12;

interface RailDragOptions {
  layout: AppsLayout;
  openStackId: string | null;
  group: RefObject<HTMLElement | null>;
  panel: RefObject<HTMLElement | null>;
  onDrop(drag: RailDrag): void;
}

/** Follows the pointer while an app or a stack is dragged, and knows where it would land. */
export function useRailDrag({ layout, openStackId, group, panel, onDrop }: RailDragOptions) {
  const [drag, setDrag] = useState<RailDrag | null>(null);
  const pointer = useRef<Point>({ x: 0, y: 0 });

  const look = (old: RailDrag): RailDrag => {
    const { item } = old;
    const { x, y } = pointer.current;
    const panelBox = openStackId && !old.isPanelAway ? panel.current?.getBoundingClientRect() : undefined;
    if (openStackId && panel.current && panelBox && isInside(panelBox, pointer.current)) {
      const cells = readCells(panel.current);
      return { ...old, target: stackPanelDropTarget(layout, openStackId, item.ref, { x, y }, cells) };
    }
    const leaves = item.from === "panel" && panelBox && x < panelBox.left - PANEL_MARGIN_PX;
    return {
      item,
      isPanelAway: old.isPanelAway || leaves === true,
      target: group.current && railDropTarget(layout, item.ref, pointer.current, group.current),
    };
  };

  const update = useEffectEvent(() =>
    setDrag((old) => {
      const next = old && look(old);
      return JSON.stringify(next) === JSON.stringify(old) ? old : next;
    }),
  );
  const isDragging = drag !== null;
  useEffect(() => {
    if (!isDragging) return;
    const onMove = ({ clientX: x, clientY: y }: PointerEvent) => {
      pointer.current = { x, y };
      update();
    };
    const onScroll = () => update();
    window.addEventListener("pointermove", onMove, true);
    window.addEventListener("scroll", onScroll, true);
    return () => {
      window.removeEventListener("pointermove", onMove, true);
      window.removeEventListener("scroll", onScroll, true);
    };
  }, [isDragging]);

  return {
    drag,
    onDragStart({ active, activatorEvent }: DragStartEvent) {
      const item = active.data.current as RailDragItem;
      if (activatorEvent instanceof MouseEvent) {
        pointer.current = { x: activatorEvent.clientX, y: activatorEvent.clientY };
      }
      setDrag({ item, target: null, isPanelAway: false });
    },
    onDragEnd() {
      setDrag(null);
      if (drag) onDrop(look(drag));
    },
    onDragCancel() {
      setDrag(null);
      if (drag) onDrop({ ...drag, target: null });
    },
  };
}

const isInside = ({ left, right, top, bottom }: DOMRect, { x, y }: Point) =>
  x >= left && x <= right && y >= top && y <= bottom;

function railDropTarget(
  layout: AppsLayout,
  dragged: AppsLayoutRef,
  { x, y }: Point,
  group: HTMLElement,
): RailDropTarget | null {
  const { right, top, bottom } = group.getBoundingClientRect();
  if (x > right + REACH.right || y < top - REACH.top || y > bottom) return null;
  const [pinned, loose] = [readSlots(group, "pinned"), readSlots(group, "loose")];
  const divider = group.querySelector("[data-rail-divider]")?.getBoundingClientRect();
  const isAboveDivider = !divider || y < divider.top + divider.height / 2;
  const isPinnedZone = pinned.length > 0 && (loose.length === 0 || isAboveDivider);
  return railZoneDropTarget(layout, dragged, y, isPinnedZone ? pinned : loose, isPinnedZone);
}

function readSlots(group: HTMLElement, zoneName: "pinned" | "loose"): RailSlot[] {
  const zone = group.querySelector(`[data-rail-zone=${zoneName}]`);
  const view = zone?.getBoundingClientRect();
  if (!zone || !view) return [];
  return [...zone.querySelectorAll<HTMLElement>("[data-rail-slot]")].flatMap((slot) => {
    const { top, bottom } = slot.getBoundingClientRect();
    const { railSlot = "", railIndex } = slot.dataset;
    const isScrolledAway = bottom <= view.top || top >= view.bottom;
    if (isScrolledAway) return [];
    const kind = railSlot.startsWith("stack:") ? "stack" : "app";
    return { ref: { kind, id: railSlot.slice(kind.length + 1) }, index: Number(railIndex), top, bottom };
  });
}

const readCells = (panel: HTMLElement): StackCell[] =>
  [...panel.querySelectorAll<HTMLElement>("[data-stack-cell]")].map((cell) => ({
    appId: cell.dataset.stackCell ?? "",
    index: Number(cell.dataset.stackIndex),
    rect: cell.getBoundingClientRect(),
  }));
