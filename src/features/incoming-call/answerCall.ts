import { acceptCall } from "@/entities/call-invites/api";
import { placeOfInvite } from "@/entities/call-invites/declines";
import { clearAnswering, finishRing, isAnswering, markAnswering } from "@/entities/call-invites/ringStore";
import type { CallConversation } from "@/features/call-session/callSession";
import { openPhoneCall } from "@/features/call-session/phoneCall";
import { hasWebRtc, webRtcAdvice } from "@/features/call-session/webRtc";
import type { CallInvite } from "@/shared/lib/callWindow/callInvite";
import { openCallElsewhereDialog } from "@/shared/lib/callWindow/elsewhereDialogStore";
import { openCallWindow, preOpenCallWindow } from "@/shared/lib/callWindow/mainWindow";
import { isCallWindowMode } from "@/shared/lib/callWindow/mode";
import { extractErrorCode } from "@/shared/lib/http/errors";
import { translate } from "@/shared/lib/i18n/translate";
import { requestPathOpen } from "@/shared/lib/routes/appNavigationStore";
import { chatPath, streamChatPath } from "@/shared/lib/routes/paths";
import { stopRingtone } from "@/shared/lib/sounds/ringtone";
import { appToast } from "@/shared/lib/toast";

/** Call it in the click: it may open the call's window. */
export async function answerIncomingCall(invite: CallInvite): Promise<void> {
  const { callId } = invite;
  if (isAnswering(callId)) return;
  if (!hasWebRtc()) {
    // The caller would wait for him, and his other devices be silent.
    appToast.error(translate("call.incoming.failed"), webRtcAdvice());
    return;
  }
  markAnswering(callId);
  stopRingtone();
  // The window stays blank until the service has agreed: joining a call that is over would begin a new one.
  const opened = isCallWindowMode() ? preOpenCallWindow() : null;
  try {
    const place = placeOfInvite(invite);
    await acceptCall(place, callId);
    const kind = invite.contour === "chat" ? "chat" : "thread";
    enterCall({ ...place, kind, title: invite.title || invite.initiatorName });
  } catch (error) {
    opened?.release();
    appToast.error(translate(answerErrorKey(extractErrorCode(error))));
  } finally {
    finishRing(callId);
    clearAnswering(callId);
  }
}

function enterCall(call: CallConversation): void {
  const { threadId, teamId, streamId, kind } = call;
  if (isCallWindowMode()) {
    const window = {
      kind,
      teamId,
      streamId,
      join: true,
      isAgreed: true,
      onElsewhere: openCallElsewhereDialog,
    };
    if (openCallWindow(threadId, window)) return;
    appToast.error(translate("callWindow.popupBlocked"));
  }
  const isInStream = kind === "thread" && streamId;
  const path = isInStream ? streamChatPath(streamId, threadId) : chatPath(threadId);
  requestPathOpen(path, teamId);
  if (!isCallWindowMode()) openPhoneCall(call);
}

const answerErrorKey = (code: string | null): string =>
  ["STALE_CALL", "NO_ACTIVE_CALL"].includes(code?.toUpperCase() ?? "")
    ? "call.incoming.ended"
    : "call.incoming.failed";
