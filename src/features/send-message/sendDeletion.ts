import { forgetDeletion } from "@/entities/outbox/deletions";
import { runInTurn } from "@/shared/lib/async/runInTurn";
import { NoAnswerError } from "@/shared/lib/http/answer";
import { extractErrorCode } from "@/shared/lib/http/errors";
import { RETURN_TRIES, sendOnline } from "@/shared/lib/platform/waitForOnline";

/** Rejects when the service refuses. What gets no answer is tried again, by the next page if this one goes away. */
export const sendDeletion = (messageId: string, send: () => Promise<void>): Promise<void> =>
  runInTurn(`deletion|${messageId}`, async (_, signal) => {
    const sendOnce = async (isLast: boolean) => {
      try {
        await send();
      } catch (error) {
        if (!isLast && error instanceof NoAnswerError) return null;
        // An earlier try has arrived, and only its answer was lost.
        if (extractErrorCode(error) !== "MESSAGE_NOT_FOUND") throw error;
      }
      return true;
    };
    await sendOnline(sendOnce, signal, RETURN_TRIES);
    forgetDeletion(messageId);
  });
