import { useEffect, useEffectEvent } from "react";
import { noteCallInvites } from "@/entities/call-invites/inviting";
import type { CallEntry } from "@/entities/calls/store";
import { type CallConversation, callPlaceOf } from "@/features/call-session/callSession";
import { isIdentityOfUser } from "@/shared/lib/call-media/identities";
import type { MemberId } from "@/shared/lib/wire/ids";
import { CallInviteRail } from "./CallInviteRail";
import { useDirectCall } from "./useDirectCall";

interface CallInvitesProps {
  place: CallConversation;
  call: CallEntry | undefined;
  viewerId: MemberId;
  /** Undefined until the user has chosen: it is open while he is alone. */
  isOpen: boolean | undefined;
}

/** Who else is called into the running call. */
export function CallInvites({ place, call, viewerId, isOpen }: CallInvitesProps) {
  useDirectCall(place, call, viewerId);
  const { isConnected = false, callId } = call ?? {};
  const note = useEffectEvent((signal: AbortSignal) => noteCallInvites(callPlaceOf(place), signal));
  useEffect(() => {
    if (!isConnected || !callId) return;
    const leaving = new AbortController();
    note(leaving.signal).catch(() => {});
    return () => leaving.abort();
  }, [isConnected, callId]);
  const isAlone = call?.participants.every(({ id }) => isIdentityOfUser(id, viewerId));
  return (
    call &&
    isConnected &&
    (isOpen ?? isAlone) && <CallInviteRail place={place} call={call} viewerId={viewerId} />
  );
}
