import type { ReactNode } from "react";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";

export const ToneDot = ({ tone }: { tone: string }) => (
  <span aria-hidden className={mergeClassNames("size-2 shrink-0 rounded-full", tone)} />
);

interface ShareRowProps {
  tone: string;
  name: string;
  badge?: ReactNode;
  /** What the amount was for. */
  details?: string;
  amount: string;
}

/** A share of the bar above it, in the same colour. */
export const ShareRow = ({ tone, name, badge, details, amount }: ShareRowProps) => (
  <>
    <ToneDot tone={tone} />
    <span className="min-w-0 flex-1">
      <span className="flex items-center gap-2">
        <span className="truncate">{name}</span>
        {badge}
      </span>
      {details && <span className="block truncate text-muted-foreground text-xs">{details}</span>}
    </span>
    {amount}
  </>
);
