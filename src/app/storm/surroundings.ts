import { fetchFrom, socketTo } from "@/shared/lib/testNetwork";

/** A client waits long before it tries again, or looks whether it has missed something. Here time runs faster. */
const SPEED = 10;

/** Leads the client to the service, and lets time run faster for both. */
export function replaceGlobals(serviceUrl: string): () => void {
  const { fetch, setTimeout, setInterval, WebSocket: PageSocket } = globalThis;
  const { now } = Date;
  const start = now();
  // More exact than the clock, which would give one time to all that happens within 20 ms.
  const begunAt = performance.now();
  Date.now = () => Math.floor(start + (performance.now() - begunAt) * SPEED);
  Object.assign(globalThis, {
    setTimeout: (run: () => void, ms = 0, ...args: []) => setTimeout(guard(run), ms / SPEED, ...args),
    setInterval: (run: () => void, ms = 0, ...args: []) => setInterval(guard(run), ms / SPEED, ...args),
    fetch: fetchFrom(serviceUrl),
    WebSocket: socketTo(serviceUrl),
  });
  return () => {
    Date.now = now;
    Object.assign(globalThis, { fetch, setTimeout, setInterval, WebSocket: PageSocket });
  };
}

/** A browser goes on after a timer that has failed; Node.js would end. */
const guard =
  (run: (...args: []) => void) =>
  (...args: []) => {
    try {
      run(...args);
    } catch (error) {
      console.error(error);
    }
  };

export const sleep = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
