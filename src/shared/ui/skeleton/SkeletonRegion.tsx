/*
 * Marks a loading area for screen readers and decides whether it fades in. A context tells nested
 * regions to stay plain blocks, while the outermost ones share a count and a time across the whole
 * page.
 */
import { type ComponentPropsWithoutRef, createContext, use, useLayoutEffect, useState } from "react";
import { mergeClassNames } from "../mergeClassNames";

const QUIET_GAP_MS = 300;

let shownRegions = 0;
/**
 * Minus infinity lets the very first region fade in.
 */
let lastRegionLeftAt = Number.NEGATIVE_INFINITY;

const IsInRegion = createContext(false);

interface SkeletonRegionProps extends ComponentPropsWithoutRef<"div"> {
  label: string;
}

/** Says once to screen readers that something loads; regions inside it are silent. */
export function SkeletonRegion(props: SkeletonRegionProps) {
  // The split keeps nested regions out of the count below.
  if (!use(IsInRegion)) return <OutermostRegion {...props} />;
  const { label: _label, ...rest } = props;
  return <div data-slot="skeleton-region" {...rest} />;
}

/**
 * The fade is settled at the first render, before the effect counts this region. After a region
 * left at 1000 ms, one that comes at 1200 appears at once and one at 1400 fades in, if no other is
 * shown.
 */
function OutermostRegion({ label, className, children, ...rest }: SkeletonRegionProps) {
  // One placeholder that follows another must not flash.
  const [fadesIn] = useState(() => shownRegions === 0 && performance.now() - lastRegionLeftAt > QUIET_GAP_MS);
  useLayoutEffect(() => {
    shownRegions++;
    return () => {
      shownRegions--;
      lastRegionLeftAt = performance.now();
    };
  }, []);
  return (
    <div
      role="status"
      aria-busy="true"
      aria-live="polite"
      aria-label={label}
      data-slot="skeleton-region"
      {...rest}
      className={mergeClassNames(fadesIn && "skeleton-region", className)}
    >
      <IsInRegion value={true}>{children}</IsInRegion>
    </div>
  );
}
