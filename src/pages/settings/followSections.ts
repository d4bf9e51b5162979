import { prefersReducedMotion } from "@/shared/lib/platform/mediaQueries";
import { useSettingsShellStore } from "@/shared/ui/settings/settingsShell";
import { SETTINGS_SECTIONS } from "./sections";

/** The section that has passed this line from below is the one that is read. */
const READING_LINE = 120;
const ROOM_ABOVE = 8;
const PIN_AFTER = 24;
const SCROLL_END_MS = 1000;
const BOTTOM_TOLERANCE = 2;
const USER_INPUTS = ["wheel", "touchstart", "pointerdown", "keydown"];

export type SectionFollower = ReturnType<typeof followSections>;

/** Tells which section of the scrolling feed is read, and scrolls to one that is asked for. */
export function followSections(feed: HTMLElement) {
  const { setActive, setTitlePinned } = useSettingsShellStore.getState();
  /** While it is on its way to the top, what passes by is not being read. */
  let target: string | null = null;
  let hasOpened = false;
  /** Stays where it was asked for while those above it load, until the user does anything. */
  let kept: string | null = null;
  let frame = 0;

  const regionOf = (id: string) => feed.querySelector<HTMLElement>(`[data-settings-section="${id}"]`);
  const topOf = (id: string) => {
    const region = regionOf(id);
    return region ? region.getBoundingClientRect().top - feed.getBoundingClientRect().top : null;
  };
  const isAtBottom = () => {
    const range = feed.scrollHeight - feed.clientHeight;
    return range > 0 && range - feed.scrollTop < BOTTOM_TOLERANCE;
  };
  const findRead = () => {
    if (isAtBottom()) return SETTINGS_SECTIONS.at(-1);
    return SETTINGS_SECTIONS.findLast(({ id }) => (topOf(id) ?? Infinity) <= READING_LINE);
  };

  const measure = () => {
    frame = 0;
    const current = target ?? findRead()?.id ?? "profile";
    setActive(current);
    setTitlePinned((topOf(current) ?? 0) < -PIN_AFTER);
  };
  const schedule = () => {
    frame ||= requestAnimationFrame(measure);
  };
  const release = () => {
    if (target === null) return;
    target = null;
    schedule();
  };

  const goTo = (id: string, behavior: ScrollBehavior) =>
    feed.scrollTo({ top: Math.max(feed.scrollTop + (topOf(id) ?? 0) - ROOM_ABOVE, 0), behavior });
  const letGo = () => {
    kept = null;
  };

  const sizes = new ResizeObserver(() => {
    if (kept !== null) goTo(kept, "instant");
    schedule();
  });
  if (feed.firstElementChild) sizes.observe(feed.firstElementChild);
  feed.addEventListener("scroll", schedule, { passive: true });
  for (const input of USER_INPUTS) {
    feed.addEventListener(input, release, { passive: true });
    window.addEventListener(input, letGo, { passive: true, capture: true });
  }

  return {
    /** Returns what ends it early. With `isRowSought` it is the row that will be scrolled to. */
    open(id: string, isRowSought: boolean): () => void {
      target = id;
      setActive(id);
      kept = null;
      if (!regionOf(id) || isRowSought) return () => {};
      const isInstant = !hasOpened || prefersReducedMotion();
      hasOpened = true;
      goTo(id, isInstant ? "instant" : "smooth");
      if (isInstant) kept = id;

      const end = () => {
        stopWaiting();
        if (target === id) kept = id;
        // The last ones can't reach the top, and are read all the same.
        if (target === id && !isAtBottom()) release();
        else schedule();
      };
      const timer = setTimeout(end, SCROLL_END_MS);
      feed.addEventListener("scrollend", end);
      const stopWaiting = () => {
        clearTimeout(timer);
        feed.removeEventListener("scrollend", end);
      };
      return stopWaiting;
    },
    stop() {
      cancelAnimationFrame(frame);
      sizes.disconnect();
      feed.removeEventListener("scroll", schedule);
      for (const input of USER_INPUTS) {
        feed.removeEventListener(input, release);
        window.removeEventListener(input, letGo, { capture: true });
      }
      setActive(null);
      setTitlePinned(false);
    },
  };
}
