import { useThreadData } from "@/features/conversation/threadData";
import { failureText } from "@/shared/lib/http/failureText";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { appToast } from "@/shared/lib/toast";

/** Relates the open chat. What fails is told to the user and rejects, so that a picker stays as it is. */
export function useRelationChanges() {
  const { t } = useI18n();
  const relations = useThreadData((data) => data.relations);
  const telling = async (change: Promise<void> | undefined, fallback: string) => {
    try {
      await change;
    } catch (error) {
      appToast.error(failureText(error, t(fallback)));
      throw error;
    }
  };
  return {
    add: (threadId: string, streamId: string) =>
      telling(relations?.onAddRelation(threadId, streamId), "Не удалось добавить связь"),
    addOutside: (kind: "channel" | "bridge", groupId: string, id: string) =>
      telling(
        kind === "bridge"
          ? relations?.onAddBridgeRelation?.(groupId, id)
          : relations?.onAddChannelRelation(groupId, id),
        "Не удалось добавить связь",
      ),
    create: (streamId: string, title: string) =>
      telling(relations?.onCreateAndAddRelation(streamId, title), "Не удалось создать связь"),
  };
}
