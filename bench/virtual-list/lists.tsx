import { useVirtualizer } from "@tanstack/react-virtual";
import { type ReactNode, type Ref, useImperativeHandle, useLayoutEffect, useRef } from "react";
import { Virtuoso, type VirtuosoHandle } from "react-virtuoso";
import { VirtualList, type VirtualListHandle } from "@/shared/ui/virtual-list/VirtualList";
import { type BenchRow, RowView } from "./rows";

interface BenchListProps {
  rows: BenchRow[];
  /** How many rows were put in front since the start. */
  prepended: number;
  ref: Ref<{ jumpTo(index: number): void }>;
}

/** All three open at the end and render this much beyond the view on each side. */
const MARGIN_PX = 1050;
const TYPICAL_ROW_PX = 110;

const rowKey = (row: BenchRow) => row.id;
const renderRow = (row: BenchRow) => <RowView row={row} />;

function Own({ rows, ref }: BenchListProps): ReactNode {
  const list = useRef<VirtualListHandle>(null);
  useImperativeHandle(ref, () => ({
    jumpTo: (index) => list.current?.scrollToItem(rows[index]?.id ?? "", "start"),
  }));
  return <VirtualList ref={list} items={rows} getItemKey={rowKey} renderItem={renderRow} />;
}

const virtuosoKey = (_: number, row: BenchRow) => row.id;
const renderVirtuosoRow = (_: number, row: BenchRow) => <RowView row={row} />;
const LAST = { index: "LAST", align: "end" } as const;

function VirtuosoList({ rows, prepended, ref }: BenchListProps): ReactNode {
  const list = useRef<VirtuosoHandle>(null);
  useImperativeHandle(ref, () => ({
    jumpTo: (index) => list.current?.scrollToIndex({ index, align: "start" }),
  }));
  return (
    <Virtuoso
      ref={list}
      data={rows}
      computeItemKey={virtuosoKey}
      itemContent={renderVirtuosoRow}
      firstItemIndex={1_000_000 - prepended}
      initialTopMostItemIndex={LAST}
      increaseViewportBy={MARGIN_PX}
      followOutput
    />
  );
}

function TanStackList({ rows, ref }: BenchListProps): ReactNode {
  const box = useRef<HTMLDivElement>(null);
  const list = useVirtualizer({
    count: rows.length,
    getScrollElement: () => box.current,
    estimateSize: () => TYPICAL_ROW_PX,
    getItemKey: (index) => rows[index]?.id ?? index,
    overscan: Math.round(MARGIN_PX / TYPICAL_ROW_PX),
    anchorTo: "end",
    followOnAppend: true,
    directDomUpdates: true,
    directDomUpdatesMode: "position",
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: only the start opens at the end
  useLayoutEffect(() => list.scrollToEnd(), []);
  useImperativeHandle(ref, () => ({ jumpTo: (index) => list.scrollToIndex(index, { align: "start" }) }));
  return (
    <div ref={box} style={{ height: "100%", overflowY: "auto", overflowAnchor: "none" }}>
      <div ref={list.containerRef} style={{ position: "relative", width: "100%" }}>
        {list.getVirtualItems().map(({ key, index }) => {
          const row = rows[index];
          return (
            <div
              key={key}
              data-index={index}
              ref={list.measureElement}
              style={{ position: "absolute", left: 0, width: "100%" }}
            >
              {row && <RowView row={row} />}
            </div>
          );
        })}
      </div>
    </div>
  );
}

export const LISTS = { own: Own, virtuoso: VirtuosoList, tanstack: TanStackList };
