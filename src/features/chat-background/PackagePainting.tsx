/*
 * Paints the presets of the package as a stack of layers: gradients, paths, particles, strings of
 * lights and twinkling stars. The loaded presets are shared by all views, while each view measures
 * its parent and hands the area derived from that size to its layers. A small parent gets a larger
 * area that is then scaled down. Movement is left to browser animations on whole elements, so
 * React renders for a new size or setting and not for each frame.
 */
import { type CSSProperties, memo, type ReactNode, useEffect, useMemo, useRef, useState } from "react";
import { type LaterPart, useLaterPart } from "@/shared/lib/react/afterStart";
import type { PackagePresetId } from "./catalogue";
import type { ChatBackgroundLayer } from "./layers";
import { PACKAGE_SPRITES } from "./leafSprites";
import { blinkOpacity, opacityKeyframes, twinkleOpacity } from "./opacityCurves";
import { type ChatBackgroundPreset, loadChatBackgroundPackage } from "./packagePresets";
import {
  type Area,
  between,
  coverArea,
  HALO,
  hangGarland,
  type ParticleCopy,
  paintedArea,
  particleCopies,
} from "./paintingGeometry";
import { particleScatter, pickColorSlot } from "./scatter";
import { slotColor } from "./slotColor";

const presets: LaterPart<Awaited<ReturnType<typeof loadChatBackgroundPackage>>> = {
  async load() {
    presets.current = await loadChatBackgroundPackage();
    return presets.current;
  },
};

interface PackagePaintingProps {
  presetId: PackagePresetId;
  isAnimated: boolean;
}

/** Draws the layers of a preset into its parent. */
export function PackagePainting({ presetId, isAnimated }: PackagePaintingProps) {
  // Undefined while the package is loading, and also if it has no such preset. The outer div is
  // there regardless, because it is what gets measured.
  const preset = useLaterPart(presets)?.get(presetId);
  const place = useRef<HTMLDivElement>(null);
  // Zero until the observer's first report, and the layers wait for that.
  const [{ width, height }, setSize] = useState<Area>({ width: 0, height: 0 });
  useEffect(() => {
    const observer = new ResizeObserver(([entry]) => {
      // `contentRect` is the layout size, which the scale of an ancestor doesn't change.
      if (entry) setSize({ width: entry.contentRect.width, height: entry.contentRect.height });
    });
    if (place.current) observer.observe(place.current);
    return () => observer.disconnect();
  }, []);

  // Depends on the two numbers, not on the object that each report makes anew: an equal size keeps
  // the same area, and the memoized layers don't render again. A tile of 150 by 104 is painted as
  // 390 by 270.4 and shown at a scale of about 0.385.
  const area = useMemo(() => paintedArea({ width, height }), [width, height]);
  return (
    <div ref={place} className="absolute inset-0">
      {preset && width > 0 && height > 0 && (
        <div className="absolute top-0 left-0 origin-top-left" style={{ ...area, scale: width / area.width }}>
          {preset.layers.map((layer, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: they never change places
            <LayerView key={index} layer={layer} preset={preset} area={area} isAnimated={isAnimated} />
          ))}
        </div>
      )}
    </div>
  );
}

/**
 * With a type given, `layer` has just the fields of that kind; without one it may be any of the
 * union.
 */
interface LayerProps<Type extends ChatBackgroundLayer["type"] = ChatBackgroundLayer["type"]> {
  layer: Extract<ChatBackgroundLayer, { type: Type }>;
  preset: ChatBackgroundPreset;
  area: Area;
  isAnimated: boolean;
}

const LayerView = memo(function LayerView({ layer, ...props }: LayerProps) {
  switch (layer.type) {
    case "gradient": {
      const colors = layer.colors.map(slotColor).join(", ");
      return (
        <div
          className="absolute inset-0"
          style={{ background: `linear-gradient(${layer.angle}deg, ${colors})` }}
        />
      );
    }
    // The paths keep the coordinates of their own view box, and the group's transform brings them
    // to the area.
    case "paths":
      return (
        <Drawing>
          <g transform={coverArea(layer, props.area)}>
            {layer.items.map(({ d, color, alpha }) => (
              <path key={`${d}${alpha}`} d={d} fill={slotColor(color)} fillOpacity={alpha} />
            ))}
          </g>
        </Drawing>
      );
    case "particles":
      return <ParticlesLayerView layer={layer} {...props} />;
    case "strings":
      return <StringsLayerView layer={layer} {...props} />;
    case "twinkle":
      return <TwinkleLayerView layer={layer} {...props} />;
  }
});

/**
 * Overflow has to stay visible: the trailing copies of the particles lie a whole area outside and
 * come into view only as the drawing moves.
 */
const Drawing = ({ children }: { children: ReactNode }) => (
  <svg aria-hidden className="absolute inset-0 size-full overflow-visible">
    {children}
  </svg>
);

interface LoopProps {
  /** Null: it stands still. */
  frames: PropertyIndexedKeyframes | null;
  seconds: number;
  /** Otherwise the whole area. */
  place?: Area & { left: number; top: number };
  children: ReactNode;
}

/** The browser has one picture of what is inside, and moves or fades that. */
function Loop({ frames, seconds, place, children }: LoopProps) {
  const element = useRef<HTMLDivElement>(null);
  // Frames are compared by identity. Callers must pass objects that are memoized or made once, or
  // each render would cancel the animation and begin it from the start.
  useEffect(() => {
    if (!frames) return;
    const loop = element.current?.animate(frames, { duration: seconds * 1000, iterations: Infinity });
    return () => loop?.cancel();
  }, [frames, seconds]);
  return (
    <div ref={element} className="absolute inset-0" style={place}>
      {children}
    </div>
  );
}

/** Of the area: where everything has come to after one way across it. */
const WAYS = {
  down: { translate: ["0 0", "0 100%"] },
  up: { translate: ["0 0", "0 -100%"] },
  left: { translate: ["0 0", "-100% 0"] },
  right: { translate: ["0 0", "100% 0"] },
};

/**
 * Sways across the direction of travel and ends where it began, so the loop has no jump: an
 * amplitude of 5 goes through 0, 5, 0, -5 and 0 px, sideways for snow that falls. Null if there is
 * nothing to sway.
 */
function swayFrames({ direction, swayAmp, swayCycles }: LayerProps<"particles">["layer"]) {
  if (swayCycles <= 0 || swayAmp === 0) return null;
  const isVertical = direction === "down" || direction === "up";
  const translate = [0, swayAmp, 0, -swayAmp, 0].map((by) => (isVertical ? `${by}px 0` : `0 ${by}px`));
  // The easing applies to each of the four steps between the keyframes, not to the loop as a
  // whole.
  return { translate, easing: "cubic-bezier(0.37, 0, 0.63, 1)" };
}

function ParticlesLayerView({ layer, preset, area, isAnimated }: LayerProps<"particles">) {
  const sway = useMemo(() => (isAnimated ? swayFrames(layer) : null), [layer, isAnimated]);
  // A name that the table doesn't have gives undefined, and then circles are drawn.
  const sprite = PACKAGE_SPRITES[layer.sprite ?? ""];
  // Two elements, because both movements animate `translate` and one would replace the other. The
  // inner one travels exactly one area per lap, so at the restart the trailing copies stand where
  // the first ones began. A period of 60 s with 2 laps and 3 sways gives 30 s for a crossing and
  // 20 s for a sway. `|| 1` and `Math.max` keep a zero from dividing.
  return (
    <Loop frames={sway} seconds={preset.period / (layer.swayCycles || 1)}>
      <Loop
        frames={isAnimated ? WAYS[layer.direction] : null}
        seconds={preset.period / Math.max(layer.laps, 1)}
      >
        <Drawing>
          {particleCopies(layer, preset.version, area).map((copy) => (
            <ParticleView key={`${copy.x} ${copy.y}`} {...copy} sprite={sprite} hasHalo={layer.halo} />
          ))}
        </Drawing>
      </Loop>
    </Loop>
  );
}

function ParticleView({
  x,
  y,
  radius,
  opacity,
  slot,
  sprite,
  hasHalo,
}: ParticleCopy & { sprite: string | undefined; hasHalo: boolean }) {
  const fill = slotColor(slot);
  if (sprite) {
    // Unit 64 of the sprite lands on the particle's centre: with x 100 and radius 16 the scale is
    // 0.25, and units 0 to 128 cover 84 to 116.
    const transform = `translate(${x - radius} ${y - radius}) scale(${radius / 64})`;
    return <path d={sprite} transform={transform} fill={fill} opacity={opacity} />;
  }
  // The halo comes first so that the dot lies over it.
  return (
    <>
      {hasHalo && <circle cx={x} cy={y} r={HALO * radius} fill={fill} opacity={opacity * 0.25} />}
      <circle cx={x} cy={y} r={radius} fill={fill} opacity={opacity} />
    </>
  );
}

const groupsOf = (count: number): number[] => Array.from({ length: count }, (_, group) => group);

const squareAround = (x: number, y: number, radius: number) => ({
  left: x - radius,
  top: y - radius,
  width: 2 * radius,
  height: 2 * radius,
});

/** Each star fades by itself: to fade those of a group as one picture would cost as much as its whole area. */
function TwinkleLayerView({ layer, preset, area, isAnimated }: LayerProps<"twinkle">) {
  const { version, period } = preset;
  const { cycles, range } = layer;
  // From version 2 on the layer's own number of groups isn't used.
  const groups = version < 2 ? layer.groups : 4;
  // One set of frames per group, shared by its stars. A new size leaves them as they are, so the
  // twinkling goes on undisturbed.
  const frames = useMemo(
    () =>
      groupsOf(groups).map((group) => ({
        opacity: opacityKeyframes((phase) => twinkleOpacity(group, groups, cycles, range, version, phase)),
      })),
    [groups, cycles, range, version],
  );
  return particleScatter(layer.count, layer.seed, version).map(({ x, y, sizeT, alphaT }, star) => {
    // Stars are dealt out in turn: of 4 groups, star 6 belongs to group 2.
    const groupFrames = frames[star % groups] ?? null;
    // In motion the Loop around a star applies the fading, so the star itself keeps its full
    // alpha. At rest, from version 2 on, it takes the brightness of the first frame instead: an
    // alpha of 0.8 with a first frame of 0.5 gives 0.4.
    const atRest = isAnimated || version < 2 ? 1 : (groupFrames?.opacity[0] ?? 1);
    return (
      <Loop
        key={`${x} ${y}`}
        frames={isAnimated ? groupFrames : null}
        seconds={period}
        place={squareAround(area.width * x, area.height * y, between(layer.size, sizeT) / 2)}
      >
        <div
          className="size-full rounded-full"
          style={{
            background: slotColor(pickColorSlot(layer.colors, sizeT)),
            opacity: between(layer.alpha, alphaT) * atRest,
          }}
        />
      </Loop>
    );
  });
}

/** What differs between the themes is chosen by the style sheet: a change of the theme doesn't disturb the lights. */
interface LightStyle extends CSSProperties {
  "--chat-bg-glow-light": number;
  "--chat-bg-glow-dark": number;
  "--chat-bg-off-light": number;
  "--chat-bg-off-dark": number;
}

function StringsLayerView({ layer, preset, area, isAnimated }: LayerProps<"strings">) {
  const { groups, blinks, glowAlpha, offAlpha } = layer;
  // Without blinks a group has no frames and its lights burn steadily. Otherwise they sink to 0.12
  // at the darkest, never quite to nothing.
  const frames = useMemo(
    () =>
      groupsOf(groups).map((group) =>
        blinks > 0
          ? { opacity: opacityKeyframes((phase) => blinkOpacity(group, groups, blinks, 0.12, phase)) }
          : null,
      ),
    [groups, blinks],
  );
  const { radius, wires, bulbs } = hangGarland(layer, area);
  // Where the glow ends, and at least the bulb's own rim: a radius of 20 gives 60 with a glow of
  // 3, and still 20 with a glow of 0.5.
  const reach = radius * Math.max(layer.glow, 1);
  const wireColor = slotColor(layer.wireColor);
  const light: LightStyle = {
    "--chat-bg-glow-light": glowAlpha.light,
    "--chat-bg-glow-dark": glowAlpha.dark,
    "--chat-bg-off-light": offAlpha.light,
    "--chat-bg-off-dark": offAlpha.dark,
  };
  // Wires and unlit bulbs are one drawing. Each lit bulb lies over its unlit one in a Loop of its
  // own, so as it fades the glass beneath comes through.
  return (
    <div className="chat-bg-lights absolute inset-0" style={light}>
      <Drawing>
        {wires.map((points) => (
          <polyline
            key={String(points[0])}
            points={points.join(" ")}
            fill="none"
            stroke={wireColor}
            strokeWidth={layer.wireWidth}
          />
        ))}
        {bulbs.map(({ socket: [x, top], y, slot }) => (
          <g key={`${x} ${y}`}>
            <line x1={x} y1={top} x2={x} y2={y} stroke={wireColor} strokeWidth={1.8 * layer.wireWidth} />
            <circle className="opacity-(--chat-bg-off)" cx={x} cy={y} r={radius} fill={slotColor(slot)} />
          </g>
        ))}
      </Drawing>
      {bulbs.map(({ socket: [x], y, slot, group }) => (
        <Loop
          key={`${x} ${y}`}
          frames={isAnimated ? (frames[group] ?? null) : null}
          seconds={preset.period}
          place={squareAround(x, y, reach)}
        >
          <div className="absolute inset-0" style={{ background: litBulb(slot, radius, reach) }} />
        </Loop>
      ))}
    </div>
  );
}

/** A light spot on the glass, the bulb, and its glow, which fades towards the rim. */
function litBulb(slot: number, radius: number, reach: number): string {
  const color = slotColor(slot);
  // The wider the glow reaches, the stronger it starts: radius 20 and reach 60 give 66.7% of
  // `--chat-bg-glow`, while a reach equal to the radius gives 0 and so no glow.
  const glow = `color-mix(in srgb, ${color} calc(var(--chat-bg-glow) * ${100 * (1 - radius / reach)}%), transparent)`;
  const spot = `color-mix(in srgb, white 55%, ${color})`;
  const edges = [0.38 * radius, radius].map((edge) => `${edge}px`);
  // Two colours at one position make the sharp edge of the spot, at 7.6px for a radius of 20. The
  // 0.7px after the bulb smooths its outline, and `closest-side` lets the glow run out at the side
  // of the square.
  return `radial-gradient(closest-side, ${spot} ${edges[0]}, ${color} ${edges[0]} ${edges[1]}, ${glow} calc(${edges[1]} + 0.7px), transparent)`;
}
