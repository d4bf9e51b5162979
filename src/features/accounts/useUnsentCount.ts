import { listOutbox } from "@/entities/outbox/outboxRecords";
import { useMessageOutboxStore } from "@/entities/outbox/unsentMessages";

/** How many messages would be dropped by whoever leaves the account, with those that wait in other tabs. */
export function useUnsentCount(): number {
  const ofThisPage = useMessageOutboxStore(({ entries }) => entries);
  return new Set([...Object.keys(ofThisPage), ...listOutbox().map(({ clientId }) => clientId)]).size;
}
