import type { LucideIcon } from "lucide-react";
import { ACCENT_COLORS, type Accent } from "./accents";
import { mergeClassNames } from "./mergeClassNames";

interface KindMarkProps {
  icon: LucideIcon;
  accent: Accent;
  className?: string;
}

/** The sign by which a kind of thing is known. */
export function KindMark({ icon: Icon, accent, className }: KindMarkProps) {
  const color = ACCENT_COLORS[accent];
  return (
    <span
      aria-hidden
      style={{ background: `color-mix(in srgb, ${color} 16%, transparent)` }}
      className={mergeClassNames("flex size-10 shrink-0 items-center justify-center rounded-xl", className)}
    >
      <Icon
        className="size-1/2 dark:brightness-150"
        // Deep enough on white, and not too deep on black.
        style={{ color }}
      />
    </span>
  );
}
