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
    startCall({ threadId: callThreadId, participants, teamId, domain: "sip", force: true });
    // The members of the workspace are talking there already.
    if (getCallEntry(callThreadId)?.domain !== "sip") return;
    setCallParticipants(callThreadId, participants);
    setCallConnected(callThreadId, state === "active");
    return () => {
      if (getCallEntry(callThreadId)?.domain === "sip") endCall(callThreadId);
    };
  }, [teamId, callThreadId, id, name, state]);
}
