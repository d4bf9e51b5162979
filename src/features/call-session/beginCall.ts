import { endCall, getCallEntry, startCall } from "@/entities/calls/changes";
import { isPersonalThreadKey } from "@/entities/personal-chats/threadKey";
import type { MemberId } from "@/shared/lib/wire/ids";
import type { CallSession } from "./callSession";

interface CallBegin {
  threadId: string;
  teamId: string;
  viewerId: MemberId;
  isSilent?: boolean;
}

/** Joins the call of a conversation, also where there is none yet. Whoever it fails for has been told why. */
export async function beginCall(
  session: CallSession,
  { threadId, teamId, viewerId, isSilent }: CallBegin,
): Promise<void> {
  const place = { teamId, threadId };
  const isNew = !getCallEntry(place);
  const domain = isPersonalThreadKey(threadId) ? "global" : "team";
  startCall({ ...place, domain, participants: [], initiatorId: viewerId, force: true });
  try {
    await session.connectToCall({ isSilent });
  } catch {
    if (isNew && !getCallEntry(place)?.isConnected) endCall(place);
  }
}
