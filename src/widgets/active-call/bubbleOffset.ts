import type { Point } from "@/shared/ui/floating-panel/usePanelValue";

const within = (way: number, least: number, most: number) =>
  Math.round(Math.min(Math.max(way, least), Math.max(most, least)));

interface Room {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

/** `room` is what the frame has on each side of the place where the bubble rests. */
export const clampBubbleOffset = ({ x, y }: Point, { left, top, right, bottom }: Room): Point => ({
  x: within(x, 0 - left, right),
  y: within(y, 0 - top, bottom),
});

export function keepInFrame(offset: Point, bubble: HTMLElement): Point {
  const { clientWidth = 0, clientHeight = 0 } = bubble.parentElement ?? {};
  const { offsetLeft: left, offsetTop: top, offsetWidth, offsetHeight } = bubble;
  const right = clientWidth - offsetWidth - left;
  return clampBubbleOffset(offset, { left, top, right, bottom: clientHeight - offsetHeight - top });
}
