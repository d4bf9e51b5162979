import { useEffect } from "react";
import { endCall, getCallEntry, startCall } from "@/entities/calls/changes";

interface PhoneCall {
  teamId: string;
  /** The thread of the workspace in which the call is answered; null: there is none. */
  callThreadId: string | null;
  contact: { id: string; name: string };
  isRunning: boolean;
}

/**
 * Shows the call of somebody outside where calls are shown, as long as his chat is open. Once members of the workspace
 * talk to him there, the call is theirs, and only the service ends it.
 */
export function useSipCallSync({ teamId, callThreadId, contact, isRunning }: PhoneCall): void {
  const { id, name } = contact;
  useEffect(() => {
    if (!callThreadId || !isRunning) return;
    const place = { teamId, threadId: callThreadId };
    const participants = [{ id: `sip_${id}`, name: name.trim() || id, avatarUrl: null }];
    startCall({ ...place, participants, domain: "sip", force: true });
    return () => {
      if (getCallEntry(place)?.domain === "sip") endCall(place);
    };
  }, [teamId, callThreadId, id, name, isRunning]);
}
