import { useEffect, useRef } from "react";
import type { VirtualListEngine, VirtualListSnapshot } from "./virtualListEngine";

// biome-ignore lint/suspicious/noConfusingVoidType: most callers answer nothing
type EdgeListener = (() => boolean | void) | undefined;

interface ReachedEdges {
  firstKey: string;
  lastKey: string;
  start: boolean;
  end: boolean;
  onStartReached: EdgeListener;
  onEndReached: EdgeListener;
}

/**
 * Tells once when the rendered range comes to the first or the last row, and again when it has been away. A new
 * function is told too.
 */
export function useListEdges<T>(
  engine: VirtualListEngine<T>,
  { range }: VirtualListSnapshot,
  onStartReached: EdgeListener,
  onEndReached: EdgeListener,
): void {
  const reached = useRef<ReachedEdges>(null);
  const count = engine.getItems().length;
  const firstKey = engine.rowKeyAt(0);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the values say when to look; what is looked at is the engine's newest state, since the rendered one can belong to an earlier list
  useEffect(() => {
    const items = engine.getItems();
    const { startIndex, endIndex } = engine.getSnapshot().range;
    const edges = {
      firstKey: engine.rowKeyAt(0),
      lastKey: engine.rowKeyAt(items.length - 1),
      onStartReached,
      onEndReached,
    };
    const atStart = items.length > 0 && startIndex === 0;
    const atEnd = items.length > 0 && endIndex === items.length - 1;
    const before = reached.current;
    if (!before) {
      reached.current = { ...edges, start: atStart, end: atEnd };
      return;
    }
    // Where rows were added, there is a new start or end to reach.
    const isStartReached =
      before.start && before.firstKey === edges.firstKey && before.onStartReached === onStartReached;
    const isEndReached =
      before.end && before.lastKey === edges.lastKey && before.onEndReached === onEndReached;
    reached.current = {
      ...edges,
      start: atStart && (isStartReached || onStartReached?.() !== false),
      end: atEnd && (isEndReached || onEndReached?.() !== false),
    };
  }, [engine, range.startIndex, range.endIndex, count, firstKey, onStartReached, onEndReached]);
}
