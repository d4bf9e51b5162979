import { finishRing, ringOfThread } from "@/entities/call-invites/ringStore";
import { openCallElsewhereDialog } from "@/shared/lib/callWindow/elsewhereDialogStore";
import { openCallWindow } from "@/shared/lib/callWindow/mainWindow";
import { isCallWindowMode } from "@/shared/lib/callWindow/mode";
import { translate } from "@/shared/lib/i18n/translate";
import { appToast } from "@/shared/lib/toast";
import type { CallConversation } from "./callSession";
import { choosePhoneCall } from "./phoneCall";

/** Shows the call of a conversation, and joins or begins it. Call it in the click: it may open a window. */
export function enterCall(conversation: CallConversation): void {
  const { threadId, ...place } = conversation;
  if (!isCallWindowMode()) choosePhoneCall(conversation);
  else if (!openCallWindow(threadId, { ...place, join: true, onElsewhere: openCallElsewhereDialog })) {
    appToast.error(translate("callWindow.popupBlocked"));
    return;
  }
  // Until the service hears that he has come, it would go on ringing for him.
  const ring = ringOfThread(conversation);
  if (ring) finishRing(ring.callId);
}
