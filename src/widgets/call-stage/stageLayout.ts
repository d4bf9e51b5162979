export interface Size {
  width: number;
  height: number;
}

const GAP = 8;
const WIDEST = 16 / 9;
const RAIL = { width: 176, height: 96 };
/** Below it the people stand under a shared screen. */
const BESIDE_FROM = 800;

/** The largest equal pictures that fit, between a square and 16:9; none before the stage is measured. */
export function tileSize(count: number, { width, height }: Size): Size {
  let best: Size = { width: 0, height: 0 };
  for (let columns = 1; columns <= count; columns++) {
    const rows = Math.ceil(count / columns);
    const cell = {
      width: (width - GAP * (columns - 1)) / columns,
      height: (height - GAP * (rows - 1)) / rows,
    };
    const tile = {
      width: Math.floor(Math.min(cell.width, cell.height * WIDEST)),
      height: Math.floor(Math.min(cell.height, cell.width)),
    };
    if (tile.height > 0 && tile.width * tile.height > best.width * best.height) best = tile;
  }
  return best;
}

/** One large picture of 16:9 with the people beside it, or under it where that is too narrow. */
export function spotlightSize({ width, height }: Size): Size & { isBeside: boolean } {
  const isBeside = width >= BESIDE_FROM;
  const room = isBeside
    ? { width: width - RAIL.width - GAP, height }
    : { width, height: height - RAIL.height - GAP };
  const large = Math.floor(Math.max(0, Math.min(room.width, room.height * WIDEST)));
  return { isBeside, width: large, height: Math.floor(large / WIDEST) };
}
