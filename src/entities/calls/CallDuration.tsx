import { useEffect, useReducer } from "react";
import { formatDurationClock } from "@/shared/lib/format/duration";
import type { CallEntry } from "./store";

interface CallDurationProps {
  call: CallEntry;
  /** Also of the time before the user was in it. */
  isWhole?: boolean;
}

/** For how long the user has been in a call, or how long it has been going on. Draws nothing else anew each second. */
export function CallDuration({ call, isWhole = false }: CallDurationProps) {
  const [, tick] = useReducer((count: number) => count + 1, 0);
  useEffect(() => {
    const timer = setInterval(tick, 1000);
    return () => clearInterval(timer);
  }, []);
  const { connectedAt, startedAt, createdAt } = call;
  const since = (isWhole ? undefined : connectedAt) ?? startedAt ?? createdAt;
  return <span className="tabular-nums">{formatDurationClock(Date.now() - since)}</span>;
}
