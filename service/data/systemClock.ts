import type { Clock } from "./clock.ts";

const LONGEST_TIMEOUT = 2 ** 31 - 1;

interface Due {
  time: number;
  run: () => void;
}

/** Goes with the machine's clock until somebody moves or freezes it. */
export function createClock(start = Date.now()): Clock & { stop(): void } {
  let offset = start - Date.now();
  let frozenAt: number | null = null;
  let waiting: Due[] = [];
  let timer: NodeJS.Timeout | undefined;

  const now = () => frozenAt ?? Date.now() + offset;

  function wait() {
    clearTimeout(timer);
    const next = waiting[0];
    if (!next || frozenAt !== null) return;
    timer = setTimeout(runDue, Math.min(Math.max(next.time - now(), 0), LONGEST_TIMEOUT));
  }

  function runDue() {
    for (let next = waiting[0]; next && next.time <= now(); next = waiting[0]) {
      waiting.shift();
      try {
        next.run();
      } catch (error) {
        console.error("A timed change failed", error);
      }
    }
    wait();
  }

  function moveTo(time: number) {
    if (frozenAt === null) offset = time - Date.now();
    else frozenAt = time;
    runDue();
  }

  return {
    now,
    at(time, run) {
      const due = { time, run };
      const later = waiting.findIndex((other) => other.time > time);
      waiting.splice(later === -1 ? waiting.length : later, 0, due);
      if (waiting[0] === due) wait();
      return () => {
        waiting = waiting.filter((other) => other !== due);
      };
    },
    advance: (ms) => moveTo(now() + ms),
    set: moveTo,
    freeze() {
      frozenAt = now();
      clearTimeout(timer);
    },
    resume() {
      if (frozenAt === null) return;
      offset = frozenAt - Date.now();
      frozenAt = null;
      wait();
    },
    stop() {
      clearTimeout(timer);
      waiting = [];
      frozenAt = now();
    },
  };
}
