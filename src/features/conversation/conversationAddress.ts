import type { ThreadResource } from "@/shared/lib/addresses/threadPaths";
import { asTeamId, toThreadId } from "@/shared/lib/wire/ids";
import { isWireId } from "@/shared/lib/wire/wireId";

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

export function requireThread({ teamId, threadId }: ConversationAddress, purpose: string): KnownThread {
  if (!teamId || !isWireId(threadId)) throw new Error(`Missing teamId/threadId for ${purpose}`);
  return { teamId, threadId };
}

export const messagesScopeOf = ({ teamId, threadId }: KnownThread) => ({
  teamId: asTeamId(teamId),
  threadId: toThreadId(threadId),
});
