import { type Dispatch, type SetStateAction, useCallback, useState } from "react";

/** State that begins anew whenever `key` changes. A setter that was handed out for another key does nothing. */
export function useKeyedState<T>(key: unknown, initial: T): [T, Dispatch<SetStateAction<T>>] {
  const [state, setState] = useState({ key, value: initial });
  const isCurrent = Object.is(state.key, key);
  if (!isCurrent) setState({ key, value: initial });
  const setValue = useCallback(
    (next: SetStateAction<T>) =>
      setState((now) => {
        if (!Object.is(now.key, key)) return now;
        const value = next instanceof Function ? next(now.value) : next;
        return Object.is(value, now.value) ? now : { key, value };
      }),
    [key],
  );
  return [isCurrent ? state.value : initial, setValue];
}
