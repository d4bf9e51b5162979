import { useEffect, useState } from "react";

/** Follows the value once it has stood still for the delay. */
export function useDebouncedValue<T>(value: T, delayMs: number): T {
  const [settled, setSettled] = useState(value);
  useEffect(() => {
    const waiting = setTimeout(() => setSettled(() => value), delayMs);
    return () => clearTimeout(waiting);
  }, [value, delayMs]);
  return settled;
}
