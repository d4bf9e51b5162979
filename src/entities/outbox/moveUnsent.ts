import { listThreadOutbox, writeOutboxRecord } from "./outboxRecords";
import { PAGE_ID, repeatVisits } from "./pageLife";
import { clearSendTimeout } from "./sendTimeouts";
import { type Conversation, findUnsent, forgetUnsent, useMessageOutboxStore } from "./unsentMessages";

/**
 * What this page has written in one conversation and not sent waits in the other, which takes its place. A message that
 * is on its way already arrives where it was sent.
 */
export function moveUnsent(from: Conversation, to: Conversation): void {
  for (const { page, way: _, ...record } of listThreadOutbox(from.teamId, from.threadId)) {
    const message = findUnsent(record.clientId);
    const isOnItsWay = message?.phase === "sending" && message.error === null;
    if (isOnItsWay || (page !== undefined && page !== PAGE_ID)) continue;
    if (message) {
      // The message's turn may still come.
      message.phase = "cancelled";
      clearSendTimeout(record.clientId);
      forgetUnsent(message);
    }
    // Without a page: whichever opens the conversation takes it up.
    writeOutboxRecord(record.clientId, { ...record, teamId: to.teamId, threadId: to.threadId });
    useMessageOutboxStore.setState(({ entries }) => ({
      entries: {
        ...entries,
        [record.clientId]: { teamId: to.teamId, threadId: to.threadId, status: "failed" },
      },
    }));
  }
  repeatVisits();
}
