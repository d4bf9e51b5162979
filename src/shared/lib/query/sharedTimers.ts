import type { TimeoutProvider } from "@tanstack/react-query";

/** Whoever waits longer may hear of it so much later. */
const PRECISION_MS = 1000;

interface SharedTimer {
  slot: number;
  callback: () => void;
  [Symbol.toPrimitive]: () => number;
}

const slots = new Map<number, Set<SharedTimer>>();

function share(callback: () => void, delay: number): SharedTimer {
  const slot = Math.ceil((Date.now() + delay) / PRECISION_MS);
  const timer: SharedTimer = { slot, callback, [Symbol.toPrimitive]: () => slot };
  const others = slots.get(slot);
  if (others) {
    others.add(timer);
    return timer;
  }
  const timers = new Set([timer]);
  slots.set(slot, timers);
  setTimeout(
    () => {
      for (const { callback } of timers) callback();
      slots.delete(slot);
    },
    slot * PRECISION_MS - Date.now(),
  );
  return timer;
}

/**
 * Each event of the service makes all readers of the changed data wait anew until it is stale. The browser takes long
 * to set and clear hundreds of timers, so those that end in the same second are one.
 */
export const sharedTimers: TimeoutProvider<number | SharedTimer> = {
  setTimeout: (callback, delay) =>
    delay < PRECISION_MS ? Number(setTimeout(callback, delay)) : share(callback, delay),
  clearTimeout(timer) {
    if (typeof timer === "object") slots.get(timer.slot)?.delete(timer);
    else clearTimeout(timer);
  },
  setInterval: (callback, delay) => Number(setInterval(callback, delay)),
  clearInterval: (timer) => clearInterval(Number(timer)),
};
