import { type CallEntry, callKey } from "@/entities/calls/store";
import { isPersonalThreadKey, personalChatIdOf } from "@/entities/personal-chats/threadKey";
import { getThread } from "@/entities/threads/api";
import { isChatThread } from "@/entities/threads/kinds";
import { openPhoneCall, usePhoneCallStore } from "@/features/call-session/phoneCall";
import { openCallElsewhereDialog } from "@/shared/lib/callWindow/elsewhereDialogStore";
import { focusLiveCallWindow, openCallWindow } from "@/shared/lib/callWindow/mainWindow";
import { isCallWindowMode } from "@/shared/lib/callWindow/mode";
import { translate } from "@/shared/lib/i18n/translate";
import { requestPathOpen } from "@/shared/lib/routes/appNavigationStore";
import { chatPath, homePath, meChatPath, streamChatPath } from "@/shared/lib/routes/paths";
import { appToast } from "@/shared/lib/toast";

/** Leads the user back to the call that he is in. Call it in the click: it may open a window. */
export async function openActiveCall(call: CallEntry): Promise<void> {
  const { threadId, teamId, streamId, domain } = call;
  if (isCallWindowMode()) {
    const kind = call.surface ?? (domain === "global" ? "chat" : "thread");
    const onElsewhere = openCallElsewhereDialog;
    if (focusLiveCallWindow({ onElsewhere })) return;
    if (openCallWindow(threadId, { kind, join: true, teamId, streamId, onElsewhere })) return;
    appToast.error(translate("callWindow.popupBlocked"));
  }
  const { place } = usePhoneCallStore.getState();
  if (place && callKey(place) === callKey(call)) openPhoneCall(place);
  else await openConversation(call);
}

/** The call runs on another device: its conversation offers to go on here. */
async function openConversation(call: CallEntry): Promise<void> {
  try {
    const path = await findPath(call);
    if (path) requestPathOpen(path, call.teamId ?? null);
  } catch {
    appToast.error(translate("Не удалось открыть чат"));
  }
}

async function findPath({ threadId, teamId, streamId, surface }: CallEntry): Promise<string | null> {
  if (isPersonalThreadKey(threadId)) return meChatPath(personalChatIdOf(threadId));
  if (!teamId) return null;
  if (surface === "chat") return chatPath(threadId);
  if (streamId) return streamChatPath(streamId, threadId);
  const thread = await getThread(teamId, threadId);
  if (thread && isChatThread(thread)) return chatPath(threadId);
  return thread?.streamId ? streamChatPath(thread.streamId, threadId) : homePath();
}
