import type { ReactNode } from "react";
import { mergeClassNames } from "../mergeClassNames";

interface SumRowProps {
  label: string;
  /** What the others come to. */
  isTotal?: boolean;
  children: ReactNode;
}

/** A line of a bill, which is a `dl`. */
export const SumRow = ({ label, isTotal = false, children }: SumRowProps) => (
  <div
    className={mergeClassNames(
      "flex items-baseline justify-between gap-2",
      isTotal ? "mt-1 border-t pt-3" : "text-ui",
    )}
  >
    <dt className="text-muted-foreground">{label}</dt>
    <dd className={mergeClassNames("text-end font-medium", isTotal && "font-semibold text-xl")}>
      {children}
    </dd>
  </div>
);
