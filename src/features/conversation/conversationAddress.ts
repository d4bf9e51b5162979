import type { ThreadResource } from "@/shared/lib/addresses/threadPaths";
import { asTeamId, toThreadId } from "@/shared/lib/wire/ids";

type Id = string;

/** Where a change goes; a part of it may be unknown while the screen loads. */
export interface ConversationAddress {
  teamId: string | null | undefined;
  threadId: Id | null | undefined;
  resource?: ThreadResource;
  streamId?: Id | null;
}

interface KnownThread {
  teamId: string;
  threadId: Id;
}

export const messagesScopeOf = ({ teamId, threadId }: KnownThread) => ({
  teamId: asTeamId(teamId),
  threadId: toThreadId(threadId),
});
