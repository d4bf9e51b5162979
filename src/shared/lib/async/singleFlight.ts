interface Trailing {
  timer: ReturnType<typeof setTimeout>;
  promise: Promise<void>;
  resolve: () => void;
  scheduledAt: number;
  run: () => Promise<unknown>;
}

interface Flight {
  observers: number;
  inFlight: Promise<void> | null;
  /** Asked when a run ends: true means that something came up meanwhile and one more run is due. */
  rerunGuard: (() => boolean) | null;
  lastStartAt: number;
  lastDoneAt: number;
  trailing: Trailing | null;
}

const MAX_KEYS = 40;

const flights = new Map<string, Flight>();

/**
 * At most one run under a key at a time and one for each window of time. What is asked for in between
 * is done once, at the end of the window, and not at all when a newer run has covered it.
 */
export function runSingleFlight(
  key: string,
  {
    windowMs,
    immediate = false,
    rerunGuard,
  }: { windowMs: number; immediate?: boolean; rerunGuard?: () => boolean },
  run: () => Promise<unknown>,
): Promise<void> {
  const flight = flightOf(key);
  if (flight.inFlight) {
    if (rerunGuard) flight.rerunGuard = rerunGuard;
    return flight.inFlight;
  }
  const remaining = windowMs - (Date.now() - flight.lastStartAt);
  if (immediate || remaining <= 0) return start(flight, run);
  flight.trailing ??= schedule(flight, remaining, run);
  return flight.trailing.promise;
}

export function observeSingleFlight(key: string): void {
  flightOf(key).observers += 1;
}

export function unobserveSingleFlight(key: string): void {
  const flight = flights.get(key);
  if (!flight) return;
  flight.observers = Math.max(0, flight.observers - 1);
  if (flight.observers === 0) cancelSingleFlightTrailing(key);
}

function cancelSingleFlightTrailing(key: string): void {
  const flight = flights.get(key);
  if (flight) dropTrailing(flight);
}

export function resetSingleFlights(): void {
  for (const flight of flights.values()) dropTrailing(flight);
  flights.clear();
}

function flightOf(key: string): Flight {
  const known = flights.get(key);
  if (known) return known;
  const flight: Flight = {
    observers: 0,
    inFlight: null,
    rerunGuard: null,
    lastStartAt: 0,
    lastDoneAt: 0,
    trailing: null,
  };
  flights.set(key, flight);
  forgetIdle(flight);
  return flight;
}

function forgetIdle(newest: Flight): void {
  const excess = flights.size - MAX_KEYS;
  if (excess <= 0) return;
  const age = (flight: Flight) => Math.max(flight.lastDoneAt, flight.lastStartAt);
  const idle = [...flights]
    .filter(([, flight]) => flight !== newest && !flight.observers && !flight.inFlight && !flight.trailing)
    .sort(([, a], [, b]) => age(a) - age(b));
  for (const [key] of idle.slice(0, excess)) flights.delete(key);
}

function start(flight: Flight, run: () => Promise<unknown>): Promise<void> {
  flight.lastStartAt = Date.now();
  const work = async () => {
    try {
      await run();
      const guard = flight.rerunGuard;
      flight.rerunGuard = null;
      if (guard?.()) await run();
    } finally {
      flight.inFlight = null;
      flight.rerunGuard = null;
      flight.lastDoneAt = Date.now();
    }
  };
  const promise = Promise.resolve().then(work);
  flight.inFlight = promise;
  return promise;
}

function schedule(flight: Flight, delayMs: number, run: () => Promise<unknown>): Trailing {
  let resolve: () => void = () => {};
  const promise = new Promise<void>((done) => {
    resolve = done;
  });
  const timer = setTimeout(() => {
    const due = flight.trailing;
    flight.trailing = null;
    if (!due) return;
    const isCovered = Math.max(flight.lastStartAt, flight.lastDoneAt) >= due.scheduledAt;
    const work = flight.inFlight ?? (isCovered ? Promise.resolve() : start(flight, due.run));
    work.then(resolve, resolve);
  }, delayMs);
  return { timer, promise, resolve, scheduledAt: Date.now(), run };
}

function dropTrailing(flight: Flight): void {
  if (!flight.trailing) return;
  clearTimeout(flight.trailing.timer);
  flight.trailing.resolve();
  flight.trailing = null;
}
