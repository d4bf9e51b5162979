import { sleepWithSignal } from "@/shared/lib/async/abort";
import { ForeignPageError, NoAnswerError } from "@/shared/lib/http/answer";
import { ToldError } from "@/shared/lib/http/failureText";
import { translate } from "@/shared/lib/i18n/translate";
import { isBrowserOffline } from "@/shared/lib/platform/useIsOnline";

const EVENT_LIMIT_MS = 2000;

/**
 * For services that don't know a message that is sent again: when the answer was lost it may have arrived, so only its
 * author decides whether it goes out once more.
 */
export async function sendOnce<Answer>(send: () => Promise<Answer>): Promise<Answer> {
  const wasOffline = isBrowserOffline();
  try {
    return await send();
  } catch (error) {
    const mayHaveArrived = error instanceof NoAnswerError && !(error instanceof ForeignPageError);
    if (!mayHaveArrived || wasOffline) throw error;
    // The message may still come as an event, and then nothing has failed.
    await sleepWithSignal(EVENT_LIMIT_MS);
    throw new ToldError(translate("сервер не ответил"));
  }
}
