import { isUnsent } from "@/entities/messages/pendingMatch";
import type { ThreadMessage } from "@/entities/messages/records";

/** Some lists know only seconds. */
const SECOND_MS = 1000;

/**
 * Of the messages that were known when the newest ones were asked for, those that the service doesn't have any more.
 * What is older than these may stand on the next page, unless they are all there are.
 */
export function findDeleted(
  known: readonly ThreadMessage[],
  newest: readonly ThreadMessage[],
  { isWhole }: { isWhole: boolean },
): ThreadMessage[] {
  const ids = new Set(newest.map(({ id }) => id));
  const from = isWhole ? -Infinity : Math.min(...newest.map(({ createdAt }) => createdAt)) + SECOND_MS;
  return known.filter((row) => !ids.has(row.id) && !isUnsent(row) && row.createdAt >= from);
}
