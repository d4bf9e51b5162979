import { useMutation, useQueryClient } from "@tanstack/react-query";
import { readCallAutomation } from "@/entities/call-settings/automation";
import { updateThread } from "@/entities/threads/api";
import { threadDetailsCache } from "@/entities/threads/cache";
import { useThreadDetailsQuery } from "@/entities/threads/queries";
import { OWN_ERROR_MUTATION } from "@/shared/lib/query/ownErrorMutation";
import { appToast } from "@/shared/lib/toast";
import type { CallAutomationChange } from "./CallAutomationControls";
import { callSettingsPatch } from "./callSettingsPatch";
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
      await updateThread(teamId, threadId, callSettingsPatch(change).wire, { resource: "chat" });
    },
    async onMutate(change) {
      await client.cancelQueries({ queryKey: threadDetailsCache.keys.detailsPrefix(chat) });
      const before = threadDetailsCache.snapshotDetails(client, chat);
      threadDetailsCache.applyDetailsPatch(client, chat, callSettingsPatch(change).fields);
      return before;
    },
    onError(error, _change, before = []) {
      threadDetailsCache.restoreDetails(client, before);
      // Others may have changed something meanwhile.
      threadDetailsCache.refetchSoon(client, chat);
      appToast.error(transcriptionErrorText(error, "Не удалось сохранить настройки"));
    },
  });
  return { value: details ? readCallAutomation(details) : null, change: mutate, isPending };
}
