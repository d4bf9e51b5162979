/*
 * Draws the refresh icon in a strip as tall as the pull, so the strip itself pushes the list down.
 * The icon turns and brightens with the pull, then spins while refreshing.
 */
import { RefreshCw } from "lucide-react";
import { mergeClassNames } from "./mergeClassNames";
import type { usePullToRefresh } from "./usePullToRefresh";

/** Stands at the top of the pulled list and gives it its way down. */
export function PullToRefreshIndicator({
  isRefreshing,
  pullProgress,
  pullOffset,
}: ReturnType<typeof usePullToRefresh>) {
  // At progress 0.5 the icon is turned 135° at 60% opacity; from 1 on it is fully opaque. A
  // refresh drops the inline turn, leaving rotation to the spin animation.
  if (pullOffset === 0 && !isRefreshing) return null;
  return (
    <div
      style={{ height: pullOffset }}
      className="pointer-events-none flex shrink-0 items-center justify-center overflow-hidden text-primary"
    >
      <RefreshCw
        aria-hidden
        style={isRefreshing ? undefined : { rotate: `${pullProgress * 270}deg` }}
        className={mergeClassNames(
          "size-5 transition-opacity duration-hover",
          isRefreshing && "animate-spin",
          pullProgress < 0.3 ? "opacity-30" : pullProgress < 1 && "opacity-60",
        )}
      />
    </div>
  );
}
