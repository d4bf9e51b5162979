/*
 * Turns pointer drags and wheel rolls into calls of onTurn, and writes the pull to the stack as a
 * CSS variable and an attribute. A press becomes a swipe only once it has moved clearly sideways;
 * until then it may still end as a click or a scroll. State lives in refs and closures, so moving
 * the card renders nothing.
 */
import { type PointerEvent, type RefObject, useEffect, useEffectEvent, useRef } from "react";

interface Swipe {
  pointerId: number;
  startX: number;
  startY: number;
  isMouse: boolean;
  isSwiping: boolean;
  /** The latest moves, to tell a flick from a slow pull. */
  samples: { at: number; x: number }[];
}

const START_PX = 10;
/** How far the finger may pull the card. */
const MAX_PULL_PX = 28;
const TURN_PX = 44;
const FLICK_PX_PER_S = 650;
const WHEEL_TURN_PX = 60;
const WHEEL_IDLE_MS = 180;
/** The click that ends a swipe opens nothing. */
const CLICK_PAUSE_MS = 300;

/** Sideways swipes over the upper card, by finger, mouse or wheel, turn to the next one. */
export function useDeckSwipe(stack: RefObject<HTMLElement | null>, onTurn: () => void) {
  const swipe = useRef<Swipe | null>(null);
  const hasSwiped = useRef(false);
  const clickPause = useRef<ReturnType<typeof setTimeout>>(undefined);
  const pull = (by: number) => pullCard(stack.current, by);
  useWheelTurns(stack, onTurn);

  // Turns on distance or on speed. A pull of 30 px in 40 ms is short of 44 px but makes 750 px per
  // second, so it turns; a flick back towards the start doesn't, as speed and distance then differ
  // in sign.
  const release = (by: number, speed: number) => {
    swipe.current = null;
    pull(0);
    // The click comes after the pointer is up, so the mark has to outlive the swipe for a moment.
    clickPause.current = setTimeout(() => {
      hasSwiped.current = false;
    }, CLICK_PAUSE_MS);
    if (Math.abs(by) > TURN_PX || (Math.abs(speed) > FLICK_PX_PER_S && speed * by > 0)) onTurn();
  };

  const handlers = {
    onPointerDown(event: PointerEvent) {
      if (!event.isPrimary || event.button !== 0) return;
      const { pointerId, clientX: startX, clientY: startY, timeStamp: at } = event;
      const isMouse = event.pointerType === "mouse";
      swipe.current = { pointerId, startX, startY, isMouse, isSwiping: false, samples: [{ at, x: startX }] };
    },
    onPointerMove(event: PointerEvent) {
      const now = swipe.current;
      if (!now || now.pointerId !== event.pointerId) return;
      const [dx, dy] = [event.clientX - now.startX, event.clientY - now.startY];
      // Keeps six samples at most.
      now.samples = [...now.samples.slice(-5), { at: event.timeStamp, x: event.clientX }];
      if (!now.isSwiping) {
        // A finger that moved 3 px sideways and 5 px down is scrolling, and the swipe is given up;
        // a mouse may stray up to 8 px.
        const isScrolling = now.isMouse ? Math.abs(dy) > 8 : Math.abs(dy) > 4 && Math.abs(dy) >= Math.abs(dx);
        // A mouse that moves with no button down was released where the card didn't hear of it.
        if ((now.isMouse && event.buttons === 0) || isScrolling) {
          swipe.current = null;
          return;
        }
        if (Math.abs(dx) <= START_PX || Math.abs(dx) <= Math.abs(dy)) return;
        now.isSwiping = true;
        // A timer left from the swipe before would otherwise clear the mark in the middle of this
        // one.
        clearTimeout(clickPause.current);
        hasSwiped.current = true;
        // Moves and the release keep coming when the pointer leaves the card.
        event.currentTarget.setPointerCapture(event.pointerId);
      }
      pull(dx);
    },
    onPointerUp(event: PointerEvent) {
      const now = swipe.current;
      if (now?.pointerId !== event.pointerId) return;
      if (now.isSwiping) release(event.clientX - now.startX, speedOf(now.samples));
      swipe.current = null;
    },
    onPointerCancel() {
      // Puts the card back; zero distance and speed never turn.
      if (swipe.current?.isSwiping) release(0, 0);
      swipe.current = null;
    },
  };
  return { handlers, isClick: () => !hasSwiped.current };
}

/** In px per second, over the last tenth of one. */
function speedOf(samples: Swipe["samples"]): number {
  const last = samples.at(-1);
  const first = last && samples.find(({ at }) => last.at - at <= 100);
  // A single sample gives no time span, and the speed is then 0 instead of a division by zero.
  const time = first ? last.at - first.at : 0;
  return first && time >= 1 ? ((last.x - first.x) / time) * 1000 : 0;
}

/** One gesture turns one card, however long it rolls on. */
function useWheelTurns(stack: RefObject<HTMLElement | null>, onTurn: () => void): void {
  const turn = useEffectEvent(onTurn);
  useEffect(() => {
    const element = stack.current;
    if (!element) return;
    let rolled = 0;
    let hasTurned = false;
    let idle: ReturnType<typeof setTimeout> | undefined;
    const onWheel = (event: WheelEvent) => {
      const isSideways = Math.abs(event.deltaX) > Math.abs(event.deltaY);
      // With Shift held, a vertical wheel counts as sideways; plain vertical rolling is left to
      // the list.
      const delta = isSideways ? event.deltaX : event.shiftKey ? event.deltaY : 0;
      if (delta === 0) return;
      event.preventDefault();
      clearTimeout(idle);
      idle = setTimeout(() => {
        rolled = 0;
        hasTurned = false;
        pullCard(element, 0);
      }, WHEEL_IDLE_MS);
      // The rest of the roll is swallowed, and each event puts off the idle timer, so a new turn
      // needs 180 ms of quiet.
      if (hasTurned) return;
      rolled += delta;
      hasTurned = Math.abs(rolled) >= WHEEL_TURN_PX;
      pullCard(element, hasTurned ? 0 : -rolled);
      if (hasTurned) turn();
    };
    // preventDefault works only in a listener that isn't passive, and React registers its own
    // wheel listeners as passive.
    element.addEventListener("wheel", onWheel, { passive: false });
    return () => {
      element.removeEventListener("wheel", onWheel);
      clearTimeout(idle);
    };
  }, [stack]);
}

/** The card follows the finger, but ever less. */
function pullCard(stack: HTMLElement | null, by: number): void {
  // The value stays between -1 and 1: 28 px give tanh(0.5), about 0.46, which the card's class
  // makes 13 px.
  stack?.style.setProperty("--pull", String(Math.tanh(by / (2 * MAX_PULL_PX))));
  stack?.toggleAttribute("data-pulled", by !== 0);
}
