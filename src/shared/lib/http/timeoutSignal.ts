/** A timeout ends the request with a TimeoutError, which is no cancellation. */
export function withTimeoutSignal(
  signal: AbortSignal | null | undefined,
  timeoutMs: number | null,
): AbortSignal | null {
  if (timeoutMs === null) return signal ?? null;
  const timeout = AbortSignal.timeout(timeoutMs);
  return signal ? AbortSignal.any([signal, timeout]) : timeout;
}
