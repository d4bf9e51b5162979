import { useMutation, useQueryClient } from "@tanstack/react-query";
import { readCallAutomation, transcriptionToWire } from "@/entities/call-settings/automation";
import { type ThreadPatch, updateThread } from "@/entities/threads/api";
import { threadDetailsCache } from "@/entities/threads/cache";
import { useThreadDetailsQuery } from "@/entities/threads/queries";
import type { ThreadDetails } from "@/entities/threads/records";
import { OWN_ERROR_MUTATION } from "@/shared/lib/query/ownErrorMutation";
import { appToast } from "@/shared/lib/toast";
import type { CallAutomationChange } from "./CallAutomationControls";
import { transcriptionErrorText } from "./transcriptionTexts";

/** How calls in a chat are written down; changes show at once. */
export function useChatCallSettings(teamId: string | null | undefined, threadId: string) {
  const client = useQueryClient();
  const details = useThreadDetailsQuery(teamId, threadId, { resource: "chat" }).data;
  const chat = { teamId: teamId ?? "", threadId };
  const { mutate, isPending } = useMutation({
    ...OWN_ERROR_MUTATION,
    async mutationFn(change: CallAutomationChange) {
      if (!teamId) throw new Error("no chat");
      await updateThread(teamId, threadId, patchesOf(change).wire, { resource: "chat" });
    },
    async onMutate(change) {
      await client.cancelQueries({ queryKey: threadDetailsCache.keys.detailsPrefix(chat) });
      const before = threadDetailsCache.snapshotDetails(client, chat);
      threadDetailsCache.applyDetailsPatch(client, chat, patchesOf(change).details);
      return before;
    },
    onError(error, _change, before = []) {
      threadDetailsCache.restoreDetails(client, before);
      // Others may have changed something meanwhile.
      threadDetailsCache.invalidate(client, chat);
      appToast.error(transcriptionErrorText(error, "Не удалось сохранить настройки"));
    },
  });
  return { value: details ? readCallAutomation(details) : null, change: mutate, isPending };
}

/** The same change for the service and for the cached details. */
function patchesOf(change: CallAutomationChange): { wire: ThreadPatch; details: Partial<ThreadDetails> } {
  if ("isVideoRecording" in change) {
    const { isVideoRecording: isOn } = change;
    return { wire: { is_call_video_recording: isOn }, details: { isCallVideoRecording: isOn } };
  }
  if ("isTranscription" in change) {
    const { isTranscription: isOn } = change;
    return { wire: { is_call_transcription: isOn }, details: { isCallTranscription: isOn } };
  }
  const setting = transcriptionToWire(change.transcription);
  return { wire: { call_transcription: setting }, details: { callTranscription: setting } };
}
