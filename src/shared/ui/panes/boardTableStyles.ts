/** Columns go as room goes: all five, then title, status and deadline, then the title with these two under it. */
export const TABLE_ROW_CLASS =
  "grid grid-cols-[minmax(0,1fr)] items-center gap-x-3 ps-4 pe-3.5 @min-[440px]:grid-cols-[minmax(0,1fr)_112px_118px] @min-[880px]:grid-cols-[minmax(0,1fr)_176px_104px_124px_128px_20px] @min-[880px]:gap-x-4 @min-[880px]:pe-3";

/** Of a column that the narrowest table lacks. */
export const WIDE_CELL_CLASS = "@max-[440px]:hidden";

/** Of a column that only the widest table has. */
export const WIDE_TABLE_CELL_CLASS = "@max-[880px]:hidden";
