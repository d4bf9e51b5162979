import { useCallback, useState } from "react";
import { type SidebarItem, sidebarItemKey } from "@/features/sidebar-items/items";
import { useStableList } from "@/shared/lib/react/useStableList";

const BLOCK_ROWS = 50;
/** On each side of the block that the viewer has come to; more than any screen shows. */
const BLOCKS_KEPT = 3;

/** Rows that are not drawn, and the room that they would take in rem. */
export interface RowsGap {
  kind: "gap";
  block: number;
  height: number;
}

const keyOf = (row: SidebarItem | RowsGap) => (row.kind === "gap" ? row.block : sidebarItemKey(row));

/**
 * Of a long list only some blocks of rows exist: the first, the one with `keptIndex`, and those whose gaps came near
 * the view and called `drawBlock`. An item that did not change stays the same object.
 */
export function useDrawnRows(
  items: readonly SidebarItem[],
  keptIndex: number,
  heightOf: (items: readonly SidebarItem[]) => number,
) {
  const [blocks, setBlocks] = useState<readonly number[]>([]);
  const isDrawn = (block: number) => block <= 0 || blocks.includes(block);
  const keptBlock = Math.floor(keptIndex / BLOCK_ROWS);
  // The block stays when that row moves on: the viewer may be looking at the others.
  if (!isDrawn(keptBlock)) setBlocks([...blocks, keptBlock]);
  const drawBlock = useCallback((block: number) => {
    setBlocks((drawn) => [...drawn.filter((other) => Math.abs(other - block) <= BLOCKS_KEPT), block]);
  }, []);

  const rows: (SidebarItem | RowsGap)[] = [];
  for (let block = 0; block * BLOCK_ROWS < items.length; block++) {
    const ofBlock = items.slice(block * BLOCK_ROWS, (block + 1) * BLOCK_ROWS);
    if (isDrawn(block)) rows.push(...ofBlock);
    else rows.push({ kind: "gap", block, height: heightOf(ofBlock) });
  }
  return { rows: useStableList(rows, keyOf), drawBlock };
}
