import { create } from "zustand";
import { type CalledThread, callKey } from "@/entities/calls/store";
import { registerResetStep } from "@/shared/lib/session/resetSteps";
import type { CallConversation, CallSession } from "./callSession";

interface PhoneCall {
  /** Where the user is in a call, or wants to be. */
  place: CallConversation | null;
  /** Whose call he wants to go on to: he is asked first whether he leaves the one that he is in. */
  next: CallConversation | null;
  /** Once the call's part of the client is there. */
  session: CallSession | null;
}

/** Without a window of their own calls run over the app, whatever page it shows. */
export const usePhoneCallStore = create<PhoneCall>()(() => ({ place: null, next: null, session: null }));

/** Shows the call of the conversation; the user joins it, or begins one. */
export const openPhoneCall = (place: CallConversation): void =>
  // A new object even for the same call, which may be hidden behind the app.
  usePhoneCallStore.setState({ place: { ...place }, next: null });

/** The same, but he may have forgotten that he is in another one. */
export function choosePhoneCall(chosen: CallConversation): void {
  const { place } = usePhoneCallStore.getState();
  if (place && callKey(place) !== callKey(chosen)) usePhoneCallStore.setState({ next: chosen });
  else openPhoneCall(chosen);
}

/** Not another one that was opened meanwhile. The user then goes on to the call that he has chosen, if any. */
export function closePhoneCall(closed: CalledThread): void {
  const { place, next } = usePhoneCallStore.getState();
  if (!place || callKey(place) !== callKey(closed)) return;
  usePhoneCallStore.setState(usePhoneCallStore.getInitialState());
  if (next) openPhoneCall(next);
}

/** He stays where he is. */
export const forgetNextCall = (): void => usePhoneCallStore.setState({ next: null });

registerResetStep(() => usePhoneCallStore.setState(usePhoneCallStore.getInitialState()));
