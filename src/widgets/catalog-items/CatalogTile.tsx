import type { ReactNode } from "react";
import { ACCENT_COLORS, type Accent } from "@/shared/ui/accents";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";

interface CatalogTileProps {
  accent: Accent;
  kindName: string;
  mark: ReactNode;
  name: string;
  description: string | null;
  /** What a click on the tile does. */
  label: string;
  onClick: () => void;
  index: number;
  /** At the right of the first line. */
  aside?: ReactNode;
  footer: ReactNode;
  className?: string;
}

const STEP_MS = 20;
const LONGEST_DELAY_MS = 240;

/** Something that the workspace has taken from a catalog, or could take. */
export function CatalogTile({
  accent,
  kindName,
  mark,
  name,
  description,
  label,
  onClick,
  index,
  aside,
  footer,
  className,
}: CatalogTileProps) {
  return (
    <li
      style={{ transitionDelay: `${Math.min(index * STEP_MS, LONGEST_DELAY_MS)}ms` }}
      className={mergeClassNames(
        "group/tile relative flex flex-col gap-2.5 rounded-2xl border border-transparent bg-card p-4 text-start shadow-card transition duration-220 ease-out hover:bg-accent starting:translate-y-1 starting:opacity-0",
        className,
      )}
    >
      <div className="flex h-6 items-center gap-1.5 text-muted-foreground text-xs">
        <span aria-hidden className="size-2 rounded-full" style={{ background: ACCENT_COLORS[accent] }} />
        <span className="min-w-0 flex-1 truncate">{kindName}</span>
        {aside}
      </div>
      <div className="flex min-w-0 items-center gap-3">
        {mark}
        <button
          type="button"
          title={label}
          aria-label={label}
          onClick={onClick}
          className="min-w-0 truncate font-semibold text-sm outline-none after:absolute after:inset-0 after:rounded-2xl focus-visible:after:focus-ring"
        >
          {name}
        </button>
      </div>
      <p className="line-clamp-2 text-muted-foreground text-ui">{description}</p>
      <div className="mt-auto flex items-center gap-1.5 text-ui">{footer}</div>
    </li>
  );
}

interface TileSectionProps {
  title: string;
  hint?: string;
  count: number;
  children: ReactNode;
}

export const TileSection = ({ title, hint, count, children }: TileSectionProps) => (
  <section aria-label={title} className="flex flex-col gap-3 pt-2">
    <div className="px-1">
      <h2 className="font-semibold text-base">
        {title} <span className="font-normal text-muted-foreground tabular-nums">{count}</span>
      </h2>
      {hint && <p className="text-muted-foreground text-ui">{hint}</p>}
    </div>
    <ul className="grid grid-cols-[repeat(auto-fill,minmax(min(240px,100%),1fr))] gap-3">{children}</ul>
  </section>
);
