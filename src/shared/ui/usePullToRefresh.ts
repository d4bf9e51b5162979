import { type RefObject, useEffect, useEffectEvent, useRef, useState } from "react";

/** From here on a release refreshes; the list also stays there while it does. */
const PULL_THRESHOLD_PX = 80;
const PULL_MAX_PX = 120;
const PULL_RESISTANCE = 0.4;
const PULL_HORIZONTAL_CANCEL_PX = 15;

interface Point {
  clientX: number;
  clientY: number;
}

/** Pulls a list that stands at its top further down, to load it again. */
export function usePullToRefresh(
  scrollRef: RefObject<HTMLElement | null>,
  onRefresh: () => Promise<unknown>,
  enabled = true,
) {
  const [pullOffset, setPullOffset] = useState(0);
  const [isRefreshing, setIsRefreshing] = useState(false);
  const pull = useRef<{ start: Point; offset: number } | null>(null);

  const begin = useEffectEvent((start: Point) => {
    if (!isRefreshing && !isScrolled(scrollRef.current)) pull.current = { start, offset: 0 };
  });

  const move = useEffectEvent((point: Point) => {
    if (!pull.current) return;
    const { start } = pull.current;
    const isSideways = Math.abs(point.clientX - start.clientX) > PULL_HORIZONTAL_CANCEL_PX;
    if (isSideways || isScrolled(scrollRef.current)) return cancel();
    const travel = Math.max(0, point.clientY - start.clientY);
    pull.current.offset = Math.min(travel * PULL_RESISTANCE, PULL_MAX_PX);
    setPullOffset(pull.current.offset);
  });

  const cancel = useEffectEvent(() => {
    if (!pull.current) return;
    pull.current = null;
    setPullOffset(0);
  });

  const release = useEffectEvent(async () => {
    if (!pull.current || pull.current.offset < PULL_THRESHOLD_PX) return cancel();
    pull.current = null;
    setIsRefreshing(true);
    setPullOffset(PULL_THRESHOLD_PX);
    // The queries show their own failures.
    await onRefresh().catch(() => {});
    setIsRefreshing(false);
    setPullOffset(0);
  });

  useEffect(() => {
    const scroller = scrollRef.current;
    if (!enabled || !scroller) return;
    const stopping = new AbortController();
    const options = { passive: true, signal: stopping.signal };

    // Browsers end a finger's pointer events as soon as it scrolls, and an upward scroll at the top is one too.
    // Touch events go on.
    scroller.addEventListener("touchstart", ({ touches: [touch] }) => touch && begin(touch), options);
    scroller.addEventListener("touchmove", ({ touches: [touch] }) => touch && move(touch), options);
    scroller.addEventListener("touchend", () => release(), options);
    scroller.addEventListener("touchcancel", () => cancel(), options);

    const byMouse = (handle: (event: PointerEvent) => void) => (event: PointerEvent) => {
      if (event.pointerType === "mouse") handle(event);
    };
    scroller.addEventListener("pointerdown", byMouse(begin), options);
    addEventListener("pointermove", byMouse(move), options);
    addEventListener("pointerup", byMouse(release), options);

    scroller.style.overscrollBehaviorY = "contain";
    return () => {
      stopping.abort();
      scroller.style.overscrollBehaviorY = "";
      cancel();
    };
  }, [scrollRef, enabled]);

  return { isRefreshing, pullOffset, pullProgress: Math.min(pullOffset / PULL_THRESHOLD_PX, 1) };
}

const isScrolled = (scroller: HTMLElement | null) => (scroller?.scrollTop ?? 0) > 0;
