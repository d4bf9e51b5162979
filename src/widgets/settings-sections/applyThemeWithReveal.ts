import { flushSync } from "react-dom";
import { prefersReducedMotion } from "@/shared/lib/platform/mediaQueries";
import { type ThemeMode, useThemeStore } from "@/shared/lib/theme/themeStore";

const WAVE = { duration: 560, easing: "cubic-bezier(.3,.7,.2,1)" };

/** The new theme spreads from the point as a circle; without a point it is there at once. */
export async function applyThemeWithReveal(mode: ThemeMode, point?: { x: number; y: number }): Promise<void> {
  const apply = () => useThemeStore.getState().setMode(mode);
  if (!point || prefersReducedMotion() || !document.startViewTransition) return apply();

  const { x, y } = point;
  const radius = Math.hypot(Math.max(x, innerWidth - x), Math.max(y, innerHeight - y));
  const root = document.documentElement;
  root.classList.add("theme-wave");
  try {
    const transition = document.startViewTransition(() => flushSync(apply));
    await transition.ready;
    root.animate(
      { clipPath: [`circle(0px at ${x}px ${y}px)`, `circle(${radius}px at ${x}px ${y}px)`] },
      { ...WAVE, pseudoElement: "::view-transition-new(root)" },
    );
    await transition.finished;
  } catch {
    // The theme has changed all the same.
  } finally {
    root.classList.remove("theme-wave");
  }
}
