import { getBillingHistory } from "@/entities/billing/api";
import { BillingLimitTooLargeError } from "@/entities/billing/errors";
import type { HistoryPage } from "@/entities/billing/records";

const LARGEST = 100;
/** For a service that refuses a size and doesn't name its own. */
const FALLBACK = 30;

/** What the service takes, as far as it is known. Tried anew after a reload. */
let pageSize = LARGEST;

/** Always smaller than the refused one, until that is 1. */
export function nextHistoryLimit(refused: number, largest: number | null): number {
  const named = largest !== null && largest > 0;
  const candidate = named ? Math.min(Math.max(Math.floor(largest), 1), LARGEST) : Math.min(FALLBACK, refused);
  return candidate < refused ? candidate : Math.max(Math.floor(refused / 2), 1);
}

type Range = Pick<Parameters<typeof getBillingHistory>[1], "from" | "to">;

/** Null: the page was too large for the service. The next ones, of whatever load, are smaller. */
export async function tryHistoryPage(
  teamId: string,
  asked: Range & { skip: number },
  signal?: AbortSignal,
): Promise<{ page: HistoryPage; limit: number } | null> {
  const limit = pageSize;
  try {
    return { page: await getBillingHistory(teamId, { ...asked, limit }, signal), limit };
  } catch (error) {
    if (!(error instanceof BillingLimitTooLargeError) || limit === 1) throw error;
    pageSize = Math.min(pageSize, nextHistoryLimit(limit, error.limit));
    return null;
  }
}

/** With the size that the pages after it have to have. */
export async function fetchFirstHistoryPage(teamId: string, range: Range, signal?: AbortSignal) {
  for (;;) {
    const answer = await tryHistoryPage(teamId, { ...range, skip: 0 }, signal);
    if (answer) return answer;
  }
}
