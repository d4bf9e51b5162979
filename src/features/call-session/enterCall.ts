import { openCallElsewhereDialog } from "@/shared/lib/callWindow/elsewhereDialogStore";
import { openCallWindow } from "@/shared/lib/callWindow/mainWindow";
import { isCallWindowMode } from "@/shared/lib/callWindow/mode";
import { translate } from "@/shared/lib/i18n/translate";
import { appToast } from "@/shared/lib/toast";
import type { CallConversation } from "./callSession";
import { openPhoneCall } from "./phoneCall";

/** Shows the call of a conversation, and joins or begins it. Call it in the click: it may open a window. */
export function enterCall(conversation: CallConversation): void {
  if (!isCallWindowMode()) {
    openPhoneCall(conversation);
    return;
  }
  const { threadId, ...place } = conversation;
  const isOpen = openCallWindow(threadId, { ...place, join: true, onElsewhere: openCallElsewhereDialog });
  if (!isOpen) appToast.error(translate("callWindow.popupBlocked"));
}
