import { useEffect, useEffectEvent, useRef } from "react";
import { resyncActivity } from "./resyncActivity";

interface RejoinResyncOptions {
  joinCount: number;
  enabled?: boolean;
  resync(): unknown;
  /** A rejoin this soon after the first join has missed nothing. */
  graceMs?: number;
  /** Reloads after the first join too, for a page that has slept since it loaded its data. */
  forceInitialResync?: boolean;
}

/** Reloads what a topic feeds when it is joined again: events may have been missed in between. */
export function useRejoinResync({
  joinCount,
  enabled = true,
  resync,
  graceMs = 0,
  forceInitialResync = false,
}: RejoinResyncOptions): void {
  const known = useRef({ joinCount: 0, since: 0 });
  const launch = useEffectEvent(() => void resyncActivity.run(async () => resync()));
  const isInitialForced = useEffectEvent(() => forceInitialResync);

  useEffect(() => {
    const { joinCount: knownCount, since } = known.current;
    if (!enabled || joinCount < knownCount) {
      known.current = { joinCount, since: Date.now() };
      return;
    }
    if (joinCount === knownCount) return;
    if (knownCount === 0) {
      known.current = { joinCount, since: Date.now() };
      if (isInitialForced()) launch();
      return;
    }
    // The time stays: grace counts from the first join, not from the join before.
    known.current.joinCount = joinCount;
    if (Date.now() - since >= graceMs) launch();
  }, [joinCount, enabled, graceMs]);
}
