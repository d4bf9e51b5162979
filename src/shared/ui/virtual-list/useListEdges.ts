import { useEffect, useRef } from "react";
import type { VirtualListEngine, VirtualListSnapshot } from "./virtualListEngine";

// biome-ignore lint/suspicious/noConfusingVoidType: most callers answer nothing
type EdgeListener = (() => boolean | void) | undefined;

interface Edge {
  /** Of the row there. */
  key: string;
  listener: EdgeListener;
  /** Unseen: the list has opened with this row rendered, and nobody has come to it yet. */
  state: "away" | "unseen" | "told";
}

/**
 * Tells once when the rendered range comes to the first or the last row, and again when it has been away. A new
 * function is told too. What a list opens with counts only when it is in view.
 */
export function useListEdges<T>(
  engine: VirtualListEngine<T>,
  { range, visibleRange }: VirtualListSnapshot,
  onStartReached: EdgeListener,
  onEndReached: EdgeListener,
): void {
  const edges = useRef<{ start: Edge; end: Edge }>(null);
  const count = engine.getItems().length;
  const firstKey = engine.rowKeyAt(0);
  const isFirstInView = visibleRange.startIndex === 0;
  const isLastInView = visibleRange.endIndex === count - 1;

  // biome-ignore lint/correctness/useExhaustiveDependencies: the values say when to look; what is looked at is the engine's newest state, since the rendered one can belong to an earlier list
  useEffect(() => {
    const last = engine.getItems().length - 1;
    const { range, visibleRange } = engine.getSnapshot();
    const before = edges.current;
    edges.current = {
      start: lookAtEdge(before?.start, {
        key: engine.rowKeyAt(0),
        listener: onStartReached,
        isRendered: last >= 0 && range.startIndex === 0,
        isInView: visibleRange.startIndex === 0,
      }),
      end: lookAtEdge(before?.end, {
        key: engine.rowKeyAt(last),
        listener: onEndReached,
        isRendered: last >= 0 && range.endIndex === last,
        isInView: visibleRange.endIndex === last,
      }),
    };
  }, [
    engine,
    range.startIndex,
    range.endIndex,
    isFirstInView,
    isLastInView,
    count,
    firstKey,
    onStartReached,
    onEndReached,
  ]);
}

function lookAtEdge(
  before: Edge | undefined,
  {
    key,
    listener,
    isRendered,
    isInView,
  }: Pick<Edge, "key" | "listener"> & { isRendered: boolean; isInView: boolean },
): Edge {
  if (!isRendered) return { key, listener, state: "away" };
  // Where rows were added, there is a new start or end to reach.
  const isSame = before?.key === key && before.listener === listener;
  if (isSame && before.state === "told") return before;
  const isOpening = !before || (isSame && before.state === "unseen");
  if (isOpening && !isInView) return { key, listener, state: "unseen" };
  return { key, listener, state: listener?.() === false ? "away" : "told" };
}
