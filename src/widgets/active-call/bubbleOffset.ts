import type { Point } from "@/shared/ui/floating-panel/usePanelValue";

const within = (way: number, room: number) => Math.round(Math.min(Math.max(way, 0), Math.max(room, 0)));

/** `room` is what the frame has beside the bubble, which rests in its lower left corner. */
export const clampBubbleOffset = ({ x, y }: Point, room: Point): Point => ({
  x: within(x, room.x),
  y: 0 - within(-y, room.y),
});

export function keepInFrame(offset: Point, bubble: HTMLElement): Point {
  const { clientWidth = 0, clientHeight = 0 } = bubble.parentElement ?? {};
  return clampBubbleOffset(offset, {
    x: clientWidth - bubble.offsetWidth,
    y: clientHeight - bubble.offsetHeight,
  });
}
