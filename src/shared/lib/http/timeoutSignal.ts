/** A timeout ends the request with a TimeoutError, which is no cancellation. */
export function withTimeoutSignal(
  signal: AbortSignal | null | undefined,
  timeoutMs: number | null,
): AbortSignal | null {
  if (timeoutMs === null) return signal ?? null;
  const timeout = AbortSignal.timeout(timeoutMs);
  if (!signal) return timeout;
  const either = AbortSignal.any([signal, timeout]);
  // Safari clears away what nobody listens to, and Node.js 20 its sources: the request would never end.
  for (const one of [timeout, either]) one.addEventListener("abort", doNothing);
  return either;
}

const doNothing = () => {};
