import { memo } from "react";

export interface BenchRow {
  id: string;
  text: string;
  /** Height of a picture below the text, 0 for none. */
  picture: number;
}

const WORDS =
  "the line was cut while we wrote so the draft stayed here and went out again in the morning".split(" ");

/** Rows of one to nine lines, every eighth with a picture; negative numbers are older ones. */
export function makeRows(from: number, count: number): BenchRow[] {
  return Array.from({ length: count }, (_, n) => {
    const number = from + n;
    // A cheap hash, so that a row looks the same in every run.
    const seed = Math.imul(number ^ 0x9e3779b9, 0x85ebca6b) >>> 8;
    const words = 3 + (seed % 13) * (seed % 9);
    const text = Array.from({ length: words }, (_, word) => WORDS[(seed + word * 7) % WORDS.length]).join(
      " ",
    );
    return { id: `row${number}`, text, picture: seed % 8 === 0 ? 80 + (seed % 120) : 0 };
  });
}

export const RowView = memo(function RowView({ row }: { row: BenchRow }) {
  return (
    <div className="row" data-row={row.id}>
      <b>{row.id}</b>
      {row.text}
      {row.picture > 0 && <div className="picture" style={{ height: row.picture }} />}
    </div>
  );
});
