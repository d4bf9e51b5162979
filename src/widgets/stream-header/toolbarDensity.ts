/** From the least to the most dense. */
const TOOLBAR_DENSITIES = ["full", "compact", "overflow", "minimal"] as const;
export type ToolbarDensity = (typeof TOOLBAR_DENSITIES)[number];

/** In px. */
const LABELS_MIN_WIDTH = 1600;
const GAP = 8;
const TITLE_MIN_WIDTH = 140;
/** Where it just fits, a toolbar would change to and fro with every pixel. */
const HYSTERESIS = 24;

interface ToolbarWidths {
  available: number;
  /** What the controls took when the toolbar was last drawn so. */
  measured: Readonly<Partial<Record<ToolbarDensity, number>>>;
}

/** Takes one step at a time towards what fits, and back only to what was drawn before. */
export function chooseToolbarDensity(
  current: ToolbarDensity,
  { available, measured }: ToolbarWidths,
): ToolbarDensity {
  const isAllowed = (density: ToolbarDensity) => density !== "full" || available >= LABELS_MIN_WIDTH;
  const fits = (density: ToolbarDensity, margin: number) => {
    const controls = measured[density];
    const title = density === "minimal" ? 0 : TITLE_MIN_WIDTH + GAP;
    return controls !== undefined && controls + GAP + title + margin <= available;
  };
  const index = TOOLBAR_DENSITIES.indexOf(current);
  const denser = TOOLBAR_DENSITIES[index + 1] ?? current;
  if (!isAllowed(current)) return denser;
  if (measured[current] === undefined) return current;
  if (!fits(current, 0)) return denser;
  const lessDense = TOOLBAR_DENSITIES.slice(0, index);
  return lessDense.find((density) => isAllowed(density) && fits(density, HYSTERESIS)) ?? current;
}
