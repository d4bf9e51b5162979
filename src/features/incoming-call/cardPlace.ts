import type { Point, Size } from "@/shared/ui/floating-panel/usePanelValue";

/** To the edges of the window, on both sides together. */
const MARGINS = 32;

/** The card rests at the top right: it goes to the left, which is below 0, and down. */
export function clampCardOffset({ x, y }: Point, page: Size, card: Size): Point {
  const room = (whole: number, own: number) => Math.max(0, whole - own - MARGINS);
  const left = Math.min(room(page.width, card.width), Math.max(0, Math.round(-x)));
  return { x: left && -left, y: Math.min(room(page.height, card.height), Math.max(0, Math.round(y))) };
}

export const CARD_PLACE = {
  storageKey: "qlo.incoming-call-card.v1",
  keepInside: (offset: Point, { offsetWidth: width, offsetHeight: height }: HTMLElement) =>
    clampCardOffset(offset, { width: window.innerWidth, height: window.innerHeight }, { width, height }),
};
