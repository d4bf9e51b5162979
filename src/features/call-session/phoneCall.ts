import { create } from "zustand";
import type { CallConversation, CallSession } from "./callSession";

interface PhoneCall {
  /** Where the user is in a call, or wants to be. */
  place: CallConversation | null;
  /** Once the call's part of the client is there. */
  session: CallSession | null;
}

/** Without a window of their own calls run over the app, whatever page it shows. */
export const usePhoneCallStore = create<PhoneCall>()(() => ({ place: null, session: null }));

/** Joins the call of the conversation or begins one, and shows it. */
export const openPhoneCall = (place: CallConversation): void => usePhoneCallStore.setState({ place });
