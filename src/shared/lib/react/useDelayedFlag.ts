import { useEffect, useState } from "react";

/** True once the flag has been up for the whole delay, false as soon as it is down. */
export function useDelayedFlag(flag: boolean, delayMs = 200): boolean {
  const [hasLasted, setHasLasted] = useState(false);
  useEffect(() => {
    if (!flag) return;
    const waiting = setTimeout(() => setHasLasted(true), delayMs);
    return () => {
      clearTimeout(waiting);
      setHasLasted(false);
    };
  }, [flag, delayMs]);
  return flag && hasLasted;
}
