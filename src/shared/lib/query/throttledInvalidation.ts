import { hashKey, type QueryClient, type QueryKey } from "@tanstack/react-query";

const FLOOR_MS = { short: 200, long: 2000 };
const SPACING_MS = 2000;
const POLL_MS = 200;
const MAX_REMEMBERED = 500;

const timers = new Map<string, ReturnType<typeof setTimeout>>();
/** By a clock that nobody sets back: what is due would wait for hours. */
const lastRuns = new Map<string, number>();

/** One refetch for a burst of events: at least two seconds apart, and never while the data is on its way. */
export function invalidateThrottled(
  client: QueryClient,
  queryKey: QueryKey,
  {
    throttle = "short",
    signature = hashKey(queryKey),
  }: { throttle?: "short" | "long"; signature?: string } = {},
): void {
  if (timers.has(signature)) return;
  const sinceLast = performance.now() - (lastRuns.get(signature) ?? Number.NEGATIVE_INFINITY);
  const run = () => {
    if (client.isFetching({ queryKey }) > 0) {
      timers.set(signature, setTimeout(run, POLL_MS));
      return;
    }
    timers.delete(signature);
    if (lastRuns.size > MAX_REMEMBERED) lastRuns.clear();
    lastRuns.set(signature, performance.now());
    void client.invalidateQueries({ queryKey });
  };
  timers.set(signature, setTimeout(run, Math.max(FLOOR_MS[throttle], SPACING_MS - sinceLast)));
}

/** Without a text everything pending is dropped, as at a sign-out. */
export function cancelThrottledInvalidations({
  signatureContains,
  signature,
}: {
  signatureContains?: string;
  signature?: string;
} = {}): void {
  for (const [pending, timer] of timers) {
    if (signature !== undefined && pending !== signature) continue;
    if (signatureContains !== undefined && !pending.includes(signatureContains)) continue;
    clearTimeout(timer);
    timers.delete(pending);
  }
  if (signatureContains === undefined && signature === undefined) lastRuns.clear();
}
