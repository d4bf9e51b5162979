import type { MessagesPlace } from "@/entities/messages/threadAdapter";
import { reasonOf } from "@/entities/outbox/errors";
import { forgetChange, isKept, type MessageChange } from "@/entities/outbox/messageChanges";
import { createAbortError, sleepWithSignal } from "@/shared/lib/async/abort";
import { runInTurn } from "@/shared/lib/async/runInTurn";
import { waitForOnline } from "@/shared/lib/platform/waitForOnline";
import { handleAuthExpired } from "@/shared/lib/session/authExpired";
import { isAuthExpiredError, isRetryableError, isUnauthorized } from "@/shared/lib/session/errors";
import { reachesService } from "./reachesService";

const PAUSE_MS = 1000;
const LONGEST_PAUSE_MS = 15_000;
const FAILURES_LIMIT = 5;

/**
 * Tries until the service has answered; a later page goes on if this one goes away. Rejects what is refused, and what
 * fails again and again while all else gets through: the user would go on believing that it was done.
 */
export function sendChange<Answer>(
  place: MessagesPlace,
  change: MessageChange,
  send: (signal: AbortSignal) => Promise<Answer>,
): Promise<Answer> {
  return runInTurn(`${change.kind}|${change.messageId}`, async (_, signal) => {
    let pause = PAUSE_MS;
    for (let failures = 0; ; ) {
      await waitForOnline(signal);
      // It was undone, or a later one has taken its place.
      if (!isKept(change)) throw createAbortError();
      try {
        const answer = await send(signal);
        if (isKept(change)) forgetChange(change);
        return answer;
      } catch (error) {
        // Perhaps nothing else asks the service for a while.
        if (isAuthExpiredError(reasonOf(error))) void handleAuthExpired("message-change");
        if (mayPass(error) && (await reachesService(place))) failures++;
        if (signal.aborted || !isKept(change)) throw createAbortError();
        if (!mayPass(error) || failures >= FAILURES_LIMIT) {
          forgetChange(change);
          throw error;
        }
      }
      await sleepWithSignal(pause, signal);
      pause = Math.min(pause * 2, LONGEST_PAUSE_MS);
    }
  });
}

function mayPass(error: unknown): boolean {
  const reason = reasonOf(error);
  // Whoever signs in again finds it where it was.
  return (
    reason !== undefined && (isRetryableError(reason) || isAuthExpiredError(reason) || isUnauthorized(reason))
  );
}
