import { useRef } from "react";
import { hasSameContent } from "../hasSameContent";

/** The earlier list or object, while its content is the same. */
export const useSame = <T>(value: T): T => useSameSelection((same: T) => same)(value);

/** `select` for a store: who asks for several things is drawn again only when one of them has changed. */
export function useSameSelection<State, T>(select: (state: State) => T): (state: State) => T {
  const known = useRef<T>(undefined);
  return (state) => {
    const next = select(state);
    if (!hasSameContent(known.current, next)) known.current = next;
    return known.current as T;
  };
}
