import { asTeamId, toThreadId } from "@/shared/lib/wire/ids";

interface KnownThread {
  teamId: string;
  threadId: string;
}

export const messagesScopeOf = ({ teamId, threadId }: KnownThread) => ({
  teamId: asTeamId(teamId),
  threadId: toThreadId(threadId),
});
