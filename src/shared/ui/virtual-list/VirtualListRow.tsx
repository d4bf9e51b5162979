import { type CSSProperties, memo, type ReactNode, useLayoutEffect, useRef } from "react";

export type RenderItem<T> = (item: T, state: { index: number; isMeasured: boolean }) => ReactNode;

export interface VirtualListRowProps<T> {
  rowKey: string;
  item: T;
  index: number;
  measured: boolean;
  renderItem: RenderItem<T>;
  observe: (element: HTMLElement, rowKey: string) => void;
  unobserve: (element: HTMLElement) => void;
  onFocus: (rowKey: string) => void;
  /** Where a row outside the rendered range lies; without it the row stands in line. */
  top?: number | undefined;
}

const ROW_STYLE: CSSProperties = {
  // Margins of the content count as part of the row.
  display: "flow-root",
  width: "100%",
  // Fractions of a pixel would add up over the rows to a visible difference from the measured sizes.
  height: "calc-size(auto, round(up, size, 1px))",
  overflowAnchor: "none",
};

function Row<T>({
  rowKey,
  item,
  index,
  measured,
  renderItem,
  observe,
  unobserve,
  onFocus,
  top,
}: VirtualListRowProps<T>) {
  const ref = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const element = ref.current;
    if (!element) return;
    observe(element, rowKey);
    return () => unobserve(element);
  }, [rowKey, observe, unobserve]);

  // Not `visibility`: it is inherited, so the whole row would be styled twice.
  const style: CSSProperties =
    top === undefined
      ? ROW_STYLE
      : { ...ROW_STYLE, position: "absolute", left: 0, top, opacity: measured ? undefined : 0 };
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: what is in it has the focus.
    <div ref={ref} data-key={rowKey} style={style} onFocus={() => onFocus(rowKey)}>
      {renderItem(item, { index, isMeasured: measured })}
    </div>
  );
}

// `memo` forgets that the component is generic.
export const VirtualListRow = memo(Row) as typeof Row;
