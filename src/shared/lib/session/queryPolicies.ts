/** `failureCount` is the number of earlier failures: 0 when the first attempt has just failed. */
export function retryOnceUnlessFatal(_failureCount: number, _error: unknown): boolean {
  throw new Error("retryOnceUnlessFatal is not there yet");
}

export function retryThriceUnlessFatal(_failureCount: number, _error: unknown): boolean {
  throw new Error("retryThriceUnlessFatal is not there yet");
}

export function retryBackoffDelay(failureCount: number): number {
  return Math.min(1000 * 2 ** failureCount, 8000);
}
