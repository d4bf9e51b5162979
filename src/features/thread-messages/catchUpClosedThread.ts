import type { QueryClient } from "@tanstack/react-query";
import type { UnreadCount } from "@/entities/team-overview/payloads";
import { chatResourceKind } from "@/shared/lib/addresses/threadPaths";
import { hasActiveObservers } from "@/shared/lib/query/cacheAccess";
import { registerResetStep } from "@/shared/lib/session/resetSteps";
import { asTeamId, toStreamId, toThreadId } from "@/shared/lib/wire/ids";
import { pickThreadAdapter } from "./adapter";
import { converge } from "./converge";
import { createSequenceTracker } from "./sequence";

/** How much was unread in each thread when its messages were last asked for. */
const askedAt = new Map<string, number>();
registerResetStep(() => askedAt.clear());

/**
 * A loaded conversation goes on with what is written there while it is closed: the lists tell of it at once, and the
 * line may be gone when it is opened.
 */
export async function catchUpClosedThread(
  client: QueryClient,
  teamId: string,
  { threadId, streamId, count }: UnreadCount,
): Promise<void> {
  const scope = {
    teamId: asTeamId(teamId),
    threadId: toThreadId(threadId),
    streamId: streamId ? toStreamId(streamId) : null,
  };
  const adapter = pickThreadAdapter(streamId ? "thread" : chatResourceKind());
  const queryKey = adapter.cache.keys.list(scope);
  const isLoaded = adapter.cache.getThreadMessagesData(client, scope) !== undefined;
  const hasNews = count > (askedAt.get(threadId) ?? 0);
  askedAt.set(threadId, count);
  if (!hasNews || !isLoaded || hasActiveObservers(client.getQueryCache(), queryKey)) return;
  const { signal } = new AbortController();
  const options = { tracker: createSequenceTracker(), reason: "closed", isSoft: true };
  await converge({ client, adapter, scope, signal }, options);
  // Reactions and corrections come when it is opened.
  await client.invalidateQueries({ queryKey, exact: true, refetchType: "none" });
}
