import type { ThreadAdapter } from "@/entities/messages/threadAdapter";
import type { ThreadScope } from "@/shared/lib/addresses/threadPaths";

/** The conversation whose messages are changed. */
export interface MessagePlace {
  adapter: ThreadAdapter;
  /** Null while it isn't known. */
  scope: ThreadScope | null;
}

export function requireScope({ scope }: MessagePlace, purpose: string): ThreadScope {
  if (!scope) throw new Error(`Missing teamId/threadId for ${purpose}`);
  return scope;
}

/** Where the other tabs of this browser hear of a change. */
export const topicOf = ({ topics }: ThreadAdapter, { threadId, streamId }: ThreadScope): string =>
  topics.body(threadId, streamId ?? null);
