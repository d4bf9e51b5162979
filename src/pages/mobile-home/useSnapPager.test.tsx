/*
 * Tests how useSnapPager tells its own scrolling from a finger's. Each test sends a pager of five
 * pages from the first to the last, then imitates scroll positions and touches by hand and looks
 * at which indexes are reported. Journeys started by a new activeIndex must stay silent until they
 * arrive or a touch takes over.
 */
import { afterEach, expect, onTestFinished, test, vi } from "vitest";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { useSnapPager } from "./useSnapPager";

const WIDTH = 400;

/**
 * The smallest element that wires the hook's ref and handlers as a real pager does.
 */
function Pager(props: { activeIndex: number; onIndexChange(index: number): void }) {
  const { scrollerRef, handleScroll, handleGrab } = useSnapPager({ ...props, pageCount: 5 });
  return <div ref={scrollerRef} onScroll={handleScroll} onTouchMove={handleGrab} />;
}

/** A pager that has just been sent from its first page to its last. */
async function sendToLastPage() {
  const onIndexChange = vi.fn();
  const { host, show } = await showOnTestPage(<Pager activeIndex={0} onIndexChange={onIndexChange} />);
  const scroller = host.firstElementChild as HTMLElement;
  // The width is fixed so that page numbers turn into known offsets, and scrollTo only records its
  // calls. The scroller therefore moves just when pass() says so.
  Object.defineProperties(scroller, { clientWidth: { value: WIDTH }, scrollTo: { value: vi.fn() } });
  await show(<Pager activeIndex={4} onIndexChange={onIndexChange} />);
  // Page 2 is a scrollLeft of 800; fractions and negative pages work as well.
  const pass = (page: number) => {
    scroller.scrollLeft = page * WIDTH;
    scroller.dispatchEvent(new Event("scroll"));
  };
  return { scroller, pass, onIndexChange };
}

// Fake timers are used by one test, and left on they would stall the waits of the others.
afterEach(() => void vi.useRealTimers());

test("the pages on the way to the chosen folder are not chosen, however slow the way is", async () => {
  vi.useFakeTimers();
  const { pass, onIndexChange } = await sendToLastPage();
  // A second goes by before each page, so a guard that merely ran out after a while would report
  // pages 1 to 3.
  for (const page of [1, 2, 3, 4]) {
    vi.advanceTimersByTime(1000);
    pass(page);
  }
  expect(onIndexChange).not.toHaveBeenCalled();
  // Page 4 has been reached, so scrolling counts as the user's again: 3.4 pages are 1360 pixels,
  // nearest to page 3.
  pass(3.4);
  expect(onIndexChange).toHaveBeenCalledExactlyOnceWith(3);
});

test("a finger that takes over on the way chooses", async () => {
  const { scroller, pass, onIndexChange } = await sendToLastPage();
  // The touch ends the silent journey, so the very next position is reported although page 4 was
  // never reached.
  scroller.dispatchEvent(new Event("touchmove", { bubbles: true }));
  pass(2);
  expect(onIndexChange).toHaveBeenCalledExactlyOnceWith(2);
});

test("folders from right to left are behind the left edge", async () => {
  // In right-to-left pages scrollLeft runs from 0 down to negative values. The attribute sits on
  // the shared document, so it is removed when the test ends, even after a failed check.
  document.documentElement.dir = "rtl";
  onTestFinished(() => document.documentElement.removeAttribute("dir"));
  const { scroller, pass, onIndexChange } = await sendToLastPage();
  // Index 4 lies at -1600, and the position -800 further down has to be read back as index 2, not
  // -2.
  expect(scroller.scrollTo).toHaveBeenLastCalledWith(expect.objectContaining({ left: -4 * WIDTH }));
  scroller.dispatchEvent(new Event("touchmove", { bubbles: true }));
  pass(-2);
  expect(onIndexChange).toHaveBeenCalledExactlyOnceWith(2);
});
