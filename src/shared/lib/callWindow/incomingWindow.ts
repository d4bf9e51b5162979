import { buildIncomingCallUrl } from "./addresses";
import type { CallInvite } from "./callInvite";
import { postCallWindowMessage } from "./channel";
import { INCOMING_WINDOW_NAME, openNamedWindow, tryWindow } from "./windows";

let shown: { callId: string; window: Window } | null = null;

/** Lets the desktop application ring in a small window of its own. */
export function openIncomingCallWindow(invite: CallInvite): boolean {
  const { callId } = invite;
  if (shown?.callId === callId && !shown.window.closed) return true;
  closeIncomingCallWindow();
  const url = buildIncomingCallUrl(invite);
  const opened = openNamedWindow(url, INCOMING_WINDOW_NAME, "popup=yes,width=380,height=168");
  shown = opened && { callId, window: opened };
  return shown !== null;
}

export function closeIncomingCallWindow(): void {
  if (!shown) return;
  const { callId, window } = shown;
  shown = null;
  postCallWindowMessage({ type: "incoming-close", callId });
  tryWindow(() => window.close());
}
