import { threadMessagesCache } from "@/entities/message-pages/cache";
import { historyWindowOf } from "@/entities/message-pages/historyWindow";
import type { MessagesPlace } from "@/entities/messages/threadAdapter";
import { sleepWithSignal } from "@/shared/lib/async/abort";
import { observeSingleFlight, runSingleFlight, unobserveSingleFlight } from "@/shared/lib/async/singleFlight";
import { threadRealtimeBreadcrumb } from "@/shared/lib/diagnostics/threadBreadcrumbs";
import { isBrowserOffline } from "@/shared/lib/platform/useIsOnline";
import { converge, rereadNewest } from "./converge";
import type { SequenceTracker } from "./sequence";

interface ConvergenceOptions {
  /** A failed run reloads the thread; true unless said otherwise. */
  escalateOnFailure?: boolean;
  /** Older pages stay when the service can't tell all that was missed. */
  softTooFarBehind?: boolean;
  skipIf?: () => boolean;
}

/** What goes wrong is tried again soon, and older pages stay. */
export const QUIETLY: ConvergenceOptions = { escalateOnFailure: false, softTooFarBehind: true };

const GAP_REASON = "ws.gap";
export const UNREAD_SIGNAL_REASON = "unread.signal";
const WINDOW_MS = 700;
/** Reactions that have just changed here are not taken from an answer, so one look is not enough. */
const REREAD_FOR_MS = 30_000;
const POLL_MS = 200;
const LONGEST_WAIT_MS = 15_000;

export interface ConvergenceRuns {
  run(reason: string, options?: ConvergenceOptions): Promise<void>;
  /** For a hole in the numbers; events may name another thread than the one that is open. */
  fillGap(place: MessagesPlace): Promise<void>;
  /** With them reactions, reads and edits may be missing, which a difference doesn't tell. */
  recoverLostEvents(): Promise<void>;
  /** What was written after the messages were read and before their topic was joined comes with neither. */
  catchUpWithJoin(): Promise<void>;
  /** After the line was lost for longer. */
  catchUpWithRejoin(): Promise<void>;
  start(): () => void;
}

/** Catches up with the service: one run for a thread at a time, and one for a burst of reasons. */
export function createConvergenceRuns(open: MessagesPlace, tracker: SequenceTracker): ConvergenceRuns {
  const running = new Set<AbortController>();
  let lostEventsAt: number | null = null;

  const convergeOnce = async (place: MessagesPlace, reason: string, options: ConvergenceOptions) => {
    const { escalateOnFailure = true, softTooFarBehind: isSoft = false, skipIf } = options;
    if (skipIf?.()) return;
    const { client, scope } = place;
    const controller = new AbortController();
    const { signal } = controller;
    running.add(controller);
    try {
      const isLoading = () => client.isFetching({ queryKey: threadMessagesCache.keys.list(scope) }) > 0;
      if (isLoading()) {
        const isIdle = await waitUntilLoaded(isLoading, signal);
        if (!isIdle || skipIf?.()) return;
      }
      const target = { ...place, signal };
      await converge(target, { tracker, reason, isSoft });
      const lostAt = lostEventsAt;
      if (lostAt === null) return;
      const isSettled = Date.now() - lostAt > REREAD_FOR_MS;
      await rereadNewest(target);
      if (isSettled && lostEventsAt === lostAt) lostEventsAt = null;
    } catch {
      if (signal.aborted) return;
      const { teamId, threadId } = scope;
      threadRealtimeBreadcrumb("convergence.failed", { teamId, threadId, reason });
      // Whoever comes back online catches up anyway, and keeps what he reads.
      if (escalateOnFailure && !isBrowserOffline()) await threadMessagesCache.refetchThreadNow(client, scope);
    } finally {
      running.delete(controller);
    }
  };

  const run = (place: MessagesPlace, reason: string, options: ConvergenceOptions = {}) => {
    const { threadId } = place.scope;
    const last = tracker.last(threadId);
    const isStillBehind = () => lostEventsAt !== null || tracker.last(threadId) === last;
    return runSingleFlight(
      flightKeyOf(place),
      {
        windowMs: WINDOW_MS,
        immediate: reason !== UNREAD_SIGNAL_REASON,
        rerunGuard: reason === GAP_REASON ? isStillBehind : undefined,
      },
      () => convergeOnce(place, reason, options),
    );
  };
  const fillGap = (place: MessagesPlace) => run(place, GAP_REASON).catch(() => {});
  const runAfterJoin = async (reason: string, options?: ConvergenceOptions) => {
    const [earlier] = running;
    await run(open, reason, options);
    // That only joined a run which may have asked too early.
    if (earlier && !earlier.signal.aborted) await run(open, reason, options);
  };

  return {
    run: (reason, options) => run(open, reason, options),
    fillGap,
    recoverLostEvents() {
      lostEventsAt = Date.now();
      return fillGap(open);
    },
    catchUpWithJoin: () => runAfterJoin("first.join", { ...QUIETLY, skipIf: () => isFarBack(open) }),
    catchUpWithRejoin: () => runAfterJoin("rejoin.resync"),
    start() {
      const key = flightKeyOf(open);
      observeSingleFlight(key);
      return () => {
        unobserveSingleFlight(key);
        for (const controller of running) controller.abort();
        tracker.reset();
        lostEventsAt = null;
      };
    },
  };
}

const flightKeyOf = ({ scope }: MessagesPlace) => JSON.stringify(threadMessagesCache.keys.list(scope));

/** New messages have no place yet in what is loaded. */
export function isFarBack({ client, scope }: MessagesPlace): boolean {
  const cached = threadMessagesCache.getThreadMessagesData(client, scope);
  return historyWindowOf(threadMessagesCache.keys.list(scope), cached).to !== Infinity;
}

/** False when it took too long. */
async function waitUntilLoaded(isLoading: () => boolean, signal: AbortSignal): Promise<boolean> {
  for (let waited = 0; waited < LONGEST_WAIT_MS; waited += POLL_MS) {
    await sleepWithSignal(POLL_MS, signal);
    if (!isLoading()) return true;
  }
  return false;
}
