import type { CallConversation } from "@/features/call-session/callSession";
import { loadAfterStart } from "@/shared/lib/react/afterStart";

const calls = loadAfterStart(() => import("@/features/call-session/enterCall"));

/** From where the first page shows a call: into it, or back to it. */
export function enterShownCall(conversation: CallConversation): void {
  // At once, or the browser takes the call's window for one that nobody has asked for.
  if (calls.current) calls.current.enterCall(conversation);
  else void calls.load().then(({ enterCall }) => enterCall(conversation));
}

/** The same from a list, where a slip of the finger must not let others hear the user. */
export const enterListedCall = (conversation: CallConversation): void =>
  enterShownCall({ ...conversation, isSilent: true });
