import type { BackgroundBlob, BuiltinLayer, BuiltinPreset } from "./builtinPresets";
import { seededScatter64 } from "./scatter";
import { slotColor, slotColorAt } from "./slotColor";

export function BuiltinPainting({ preset }: { preset: BuiltinPreset }) {
  const layers = preset.layers.map((layer, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: they never change places
    <BuiltinLayerView key={index} layer={layer} />
  ));
  return preset.isVeiled ? <div className="chat-bg-veil">{layers}</div> : layers;
}

function BuiltinLayerView({ layer }: { layer: BuiltinLayer }) {
  switch (layer.type) {
    case "spinner": {
      const { turns, blobs } = layer;
      const animationDuration = `calc(var(--chat-bg-period) / ${Math.abs(turns)})`;
      const animationDirection = turns < 0 ? "reverse" : "normal";
      return (
        <div className="chat-bg-spinner" style={{ animationDuration, animationDirection }}>
          {blobs.map((blob) => (
            <BlobView key={blob.slot} blob={blob} />
          ))}
        </div>
      );
    }
    case "field":
      return (
        <svg aria-hidden className={`chat-bg-field ${layer.moves === "down" ? "is-falling" : ""}`}>
          {FIELDS[layer.dots]}
        </svg>
      );
    default:
      return <div className={`chat-bg-${layer.type}`} />;
  }
}

const STEPS = 10;

/** A disc out of focus. A gradient looks like it, and costs nothing beside a blur of this size. */
function BlobView({ blob: { x, y, radius, blur, slot, opacity } }: { blob: BackgroundBlob }) {
  const reach = radius + 3 * blur;
  const stops = Array.from({ length: STEPS }, (_, step) => {
    const fromRim = (reach * step) / STEPS - radius;
    // How much of a blurred edge is left there.
    return slotColorAt(slot, Math.round(100 / (1 + Math.exp((1.7 * fromRim) / blur))));
  });
  return (
    <div
      className="absolute -translate-1/2"
      style={{
        left: `${x * 100}%`,
        top: `${y * 100}%`,
        width: `${reach * 200}cqw`,
        height: `${reach * 200}cqw`,
        background: `radial-gradient(closest-side, ${stops.join(", ")}, transparent)`,
        opacity,
      }}
    />
  );
}

const TILES = [0, 1, 2];

/** The same dots in each third, so that nobody sees where the movement begins anew. */
const drawField = (
  count: number,
  seed: number,
  look: (scale: number) => { r: string; slot: number; opacity: number },
) =>
  TILES.flatMap((tile) =>
    seededScatter64(count, seed).map(({ x, y, scale }) => {
      const { r, slot, opacity } = look(scale);
      return (
        <circle
          key={`${tile} ${x} ${y}`}
          cx={`${x * 100}%`}
          cy={`${((tile + y) * 100) / TILES.length}%`}
          opacity={opacity}
          style={{ r, fill: slotColor(slot) }}
        />
      );
    }),
  );

const FIELDS = {
  bubbles: drawField(18, 42, (scale) => ({
    r: `${4 + 12 * scale}cqw`,
    slot: scale > 0.5 ? 1 : 2,
    opacity: 0.16 + 0.12 * scale,
  })),
  stars: drawField(90, 7, (scale) => ({
    r: `${0.6 + 1.6 * scale}px`,
    slot: scale > 0.75 ? 3 : 2,
    opacity: 0.35 + 0.5 * scale,
  })),
};
