import { useEffect, useReducer } from "react";
import { formatDurationClock } from "@/shared/lib/format/duration";
import type { CallEntry } from "./store";

/** For how long a call has been going on, or the user has been in it. Draws nothing else anew each second. */
export function CallDuration({ call, className }: { call: CallEntry; className?: string }) {
  const [, tick] = useReducer((count: number) => count + 1, 0);
  useEffect(() => {
    const timer = setInterval(tick, 1000);
    return () => clearInterval(timer);
  }, []);
  const since = call.connectedAt ?? call.startedAt ?? call.createdAt;
  return (
    <span className={className ? `tabular-nums ${className}` : "tabular-nums"}>
      {formatDurationClock(Date.now() - since)}
    </span>
  );
}
