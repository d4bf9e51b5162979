import type { MessagesPlace } from "@/entities/messages/threadAdapter";
import type { MessageChange } from "@/entities/outbox/messageChanges";
import { isAbortError, sleepWithSignal } from "@/shared/lib/async/abort";
import { deleteMessage } from "./deleteMessage";
import { findSentMessage } from "./findSentMessage";
import { sendChange } from "./sendChange";

/** By then a request has arrived, or never will. */
const ARRIVAL_LIMIT_MS = 120_000;
const NEXT_LOOK_MS = 300;
const PAGE_SIZE = 100;

/** Never fails: what can't be found can't be deleted either. */
export async function sendWithdrawal(place: MessagesPlace, change: MessageChange): Promise<void> {
  const { messageId: sentAs, createdAt } = change;
  const { adapter, scope } = place;
  const find = async (signal: AbortSignal) => {
    const newest = await adapter.fetchPage(scope, { limit: PAGE_SIZE }, { signal });
    return newest.find(({ clientId, clientMarkerId }) => clientId === sentAs || clientMarkerId === sentAs);
  };
  try {
    const sent = await sendChange(place, change, async (signal) => {
      const isOver = () => Date.now() > createdAt + ARRIVAL_LIMIT_MS;
      const wasOver = isOver();
      let found = await find(signal);
      while (!found && !isOver()) {
        await sleepWithSignal(NEXT_LOOK_MS, signal);
        found = findSentMessage(place, sentAs);
      }
      // Nobody may have had the chat open.
      return found ?? (wasOver ? undefined : find(signal));
    });
    if (sent) await deleteMessage(place, sent.id, (_text, { commit }) => void commit());
  } catch (error) {
    if (!isAbortError(error)) console.error("Failed to withdraw a message", error);
  }
}
