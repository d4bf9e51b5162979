import type { ChatBackgroundLayer } from "./layers";
import { particleScatter, pickColorSlot } from "./scatter";

/** What a preset is drawn on, before that is scaled to its place. */
export interface Area {
  width: number;
  height: number;
}

type LayerOf<Type extends ChatBackgroundLayer["type"]> = Extract<ChatBackgroundLayer, { type: Type }>;

const THUMBNAIL_BELOW = 240;
const PHONE_WIDTH = 390;

/** A thumbnail shows the chat of a phone, made smaller. */
export const paintedArea = ({ width, height }: Area): Area =>
  width < THUMBNAIL_BELOW
    ? { width: PHONE_WIDTH, height: (PHONE_WIDTH * height) / width }
    : { width, height };

/** Scales the frame of a drawing until it covers the area, and says where it then begins. */
export function coverArea(layer: LayerOf<"paths">, { width, height }: Area): string {
  const [left, top, ownWidth, ownHeight] = layer.viewBox;
  const [alignX, alignY] = layer.align;
  const scale = Math.max(width / ownWidth, height / ownHeight);
  const x = (width - ownWidth * scale) * alignX;
  const y = (height - ownHeight * scale) * alignY;
  return `translate(${x} ${y}) scale(${scale}) translate(${-left} ${-top})`;
}

export const HALO = 2.2;

export interface ParticleCopy {
  x: number;
  y: number;
  radius: number;
  opacity: number;
  slot: number;
}

/** All discs of a layer at rest, with those that follow one length behind and those that sway in over an edge. */
export function particleCopies(layer: LayerOf<"particles">, version: number, area: Area): ParticleCopy[] {
  const { size, alpha, colors, direction, halo, swayAmp } = layer;
  const isVertical = direction === "down" || direction === "up";
  const sign = direction === "down" || direction === "right" ? 1 : -1;
  const [along, across] = isVertical ? [area.height, area.width] : [area.width, area.height];
  const margin = Math.abs(swayAmp) + 1.2 * size[1] + 1;
  return particleScatter(layer.count, layer.seed, version).flatMap(({ x, y, sizeT, alphaT }) => {
    const radius = between(size, sizeT) / 2;
    const reach = radius * (halo ? HALO : 1) + margin;
    const look = { radius, opacity: between(alpha, alphaT), slot: pickColorSlot(colors, sizeT) };
    const [alongAt, acrossAt] = isVertical ? [y * along, x * across] : [x * along, y * across];
    return [-across, 0, across]
      .map((aside) => acrossAt + aside)
      .filter((place) => place + reach >= 0 && place - reach <= across)
      .flatMap((place) =>
        [alongAt, alongAt - along * sign].map((ahead) =>
          isVertical ? { x: place, y: ahead, ...look } : { x: ahead, y: place, ...look },
        ),
      );
  });
}

export const between = ([low, high]: readonly [number, number], t: number): number => low + (high - low) * t;

type Point = readonly [x: number, y: number];

interface Bulb {
  socket: Point;
  /** Of the bulb's middle. */
  y: number;
  slot: number;
  group: number;
}

const WIRE_STEPS = 32;

/** Wires begin and end just outside of the area. */
export function hangGarland(layer: LayerOf<"strings">, { width, height }: Area) {
  const radius = (width * layer.size) / 2;
  const wires: Point[][] = [];
  const bulbs: Bulb[] = [];
  for (const { y, tilt, sag } of layer.wires) {
    const [start, end] = [y * height, (y + tilt) * height];
    const middle = (start + end) / 2 + 2 * sag * height;
    const pointAt = (t: number): Point => [
      width * (1.1 * t - 0.05),
      (1 - t) ** 2 * start + 2 * (1 - t) * t * middle + t ** 2 * end,
    ];
    wires.push(Array.from({ length: WIRE_STEPS + 1 }, (_, step) => pointAt(step / WIRE_STEPS)));
    for (let place = 0; place < layer.perWire; place++) {
      const socket = pointAt((place + 0.5) / layer.perWire);
      const slot = layer.colors[bulbs.length % layer.colors.length] ?? 0;
      bulbs.push({ socket, y: socket[1] + 1.7 * radius, slot, group: bulbs.length % layer.groups });
    }
  }
  return { radius, wires, bulbs };
}
