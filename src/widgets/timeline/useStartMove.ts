import { useCallback, useEffect, useRef } from "react";

/**
 * The view goes to one place at a time: a move ends the one before, which may still be loading its messages. Leaving
 * the conversation ends the last.
 */
export function useStartMove(): () => AbortSignal {
  const move = useRef<AbortController>(null);
  useEffect(() => () => move.current?.abort(), []);
  return useCallback(() => {
    move.current?.abort();
    move.current = new AbortController();
    return move.current.signal;
  }, []);
}
