import { type CallParticipant, sameCallRoster } from "@/shared/lib/call-media/callParticipant";
import { isIdentityOfUser } from "@/shared/lib/call-media/identities";
import type { MemberId } from "@/shared/lib/wire/ids";
import { changeCall, endCall, getCallEntry, putCall } from "./changes";
import type { CallEntry, CalledThread } from "./store";

type WindowRoster = Required<Pick<CallEntry, "threadId" | "participants" | "domain" | "surface">> &
  Pick<CallEntry, "teamId" | "streamId" | "connectedAt">;

/** While a call runs in the call window, the other windows show who is there as that window sees it. */
export function applyCallWindowRoster(roster: WindowRoster): void {
  const { participants, domain } = roster;
  const old = getCallEntry(roster);
  if (participants.length === 0) clearCallWindowRoster(roster);
  else if (!old) {
    const isNew = { hasWindowRoster: true, windowSeeded: true, isConnected: false, createdAt: Date.now() };
    putCall({ ...roster, ...isNew });
  } else if (!old.domain || old.domain === domain) {
    changeCall(roster, {
      ...roster,
      participants: sameCallRoster(old.participants, participants) ? old.participants : participants,
      teamId: roster.teamId ?? old.teamId,
      streamId: roster.streamId ?? old.streamId,
      hasWindowRoster: true,
    });
  }
}

/** Shown when the call window has gone. */
export function noteDeferredServerRoster(
  place: CalledThread,
  deferredServerRoster: readonly CallParticipant[],
): void {
  if (getCallEntry(place)?.hasWindowRoster) changeCall(place, { deferredServerRoster });
}

/** The call window has left the call, and the viewer with it. Without a viewer he goes on in it on another device. */
export function clearCallWindowRoster(place: CalledThread, viewerId?: MemberId | null): void {
  const call = getCallEntry(place);
  if (!call?.hasWindowRoster) return;
  const others = (call.deferredServerRoster ?? call.participants).filter(
    ({ id }) => !isIdentityOfUser(id, viewerId),
  );
  if (call.windowSeeded || others.length === 0) endCall(place);
  else {
    changeCall(place, {
      participants: others,
      connectedAt: undefined,
      hasWindowRoster: undefined,
      deferredServerRoster: undefined,
    });
  }
}
