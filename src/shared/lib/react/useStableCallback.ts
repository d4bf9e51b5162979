import { useCallback, useInsertionEffect, useRef } from "react";

/**
 * One function for the life of the component that calls the latest one given, so that memoised children stay
 * as they are. Undefined while none is given: callers can tell that there is no handler.
 */
export function useStableCallback<Args extends unknown[], Result>(
  callback: (...args: Args) => Result,
): (...args: Args) => Result;
export function useStableCallback<Args extends unknown[], Result>(
  callback: ((...args: Args) => Result) | undefined,
): ((...args: Args) => Result) | undefined;
export function useStableCallback<Args extends unknown[], Result>(
  callback: ((...args: Args) => Result) | undefined,
) {
  const latest = useRef(callback);
  // Not while rendering: a render that React gives up must not leave its callback behind.
  useInsertionEffect(() => {
    if (callback) latest.current = callback;
  });
  const stable = useCallback((...args: Args) => latest.current?.(...args), []);
  return callback && stable;
}
