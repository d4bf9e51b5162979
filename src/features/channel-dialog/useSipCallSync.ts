import { useEffect } from "react";
import {
  endCall,
  getCallEntry,
  setCallConnected,
  setCallParticipants,
  startCall,
} from "@/entities/calls/changes";

interface PhoneCall {
  teamId: string;
  /** The thread of the workspace in which the call is answered; null: there is none. */
  callThreadId: string | null;
  contact: { id: string; name: string };
  state: "ringing" | "active" | null;
}

/** Shows the call of somebody outside where calls are shown, as long as his chat is open. */
export function useSipCallSync({ teamId, callThreadId, contact, state }: PhoneCall): void {
  const { id, name } = contact;
  useEffect(() => {
    if (!callThreadId || !state) return;
    const participants = [{ id: `sip_${id}`, name: name.trim() || id, avatarUrl: null }];
    const place = { teamId, threadId: callThreadId };
    startCall({ ...place, participants, domain: "sip", force: true });
    // The members of the workspace are talking there already.
    if (getCallEntry(place)?.domain !== "sip") return;
    setCallParticipants(place, participants);
    setCallConnected(place, state === "active");
    return () => {
      if (getCallEntry(place)?.domain === "sip") endCall(place);
    };
  }, [teamId, callThreadId, id, name, state]);
}
