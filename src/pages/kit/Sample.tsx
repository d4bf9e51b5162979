import type { ReactNode } from "react";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";

interface SampleProps {
  title: string;
  children: ReactNode;
  className?: string;
}

/** A titled card; its content wraps in a row unless `className` says otherwise. */
export function Sample({ title, children, className }: SampleProps) {
  return (
    <div className="min-w-0 rounded-2xl bg-card p-4 shadow-card">
      <h2 className="mb-3 font-semibold text-2xs text-muted-foreground uppercase tracking-[0.04em]">
        {title}
      </h2>
      <div className={mergeClassNames("flex flex-wrap items-center gap-3", className)}>{children}</div>
    </div>
  );
}
