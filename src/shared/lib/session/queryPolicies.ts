import { NoAnswerError } from "../http/answer";
import { isObject } from "../wire/fields";
import { isRetryableError, isTransientError } from "./errors";

/** `failureCount` is the number of earlier failures: 0 when the first attempt has just failed. */
export function retryOnceUnlessFatal(failureCount: number, error: unknown): boolean {
  return failureCount <= 1 && isRetryableError(error);
}

export function retryThriceUnlessFatal(failureCount: number, error: unknown): boolean {
  return failureCount <= 3 && isRetryableError(error);
}

export function retryBackoffDelay(failureCount: number): number {
  return Math.min(1000 * 2 ** failureCount, 8000);
}

const REFETCH_MS = 30_000;

interface QueryLike {
  state: { status: string; error: unknown; data: unknown };
}

export function errorRefetchInterval({ state }: QueryLike): number | false {
  return state.status === "error" && REFETCH_MS;
}

/** Only while the failure is one that passes by itself. */
export function transientErrorRefetchInterval({ state }: QueryLike): number | false {
  // Some screens have an error of their own for what happened.
  const reasons = [state.error, isObject(state.error) && state.error.cause];
  const mayPass = reasons.some((reason) => isTransientError(reason) || reason instanceof NoAnswerError);
  return state.status === "error" && mayPass && REFETCH_MS;
}

/** Also while the answer says that it is incomplete. */
export function partialDataRefetchInterval({ state }: QueryLike): number | false {
  const isPartial = isObject(state.data) && state.data.partial === true;
  return (isPartial || state.status === "error") && REFETCH_MS;
}
