/*
 * Feeds the editable title from the open thread's data: the rename mutation supplies save, pending
 * state and error, and the parent says who may edit and what stands below.
 */
import { useQueryClient } from "@tanstack/react-query";
import { applyChatResponse } from "@/entities/chats/cache";
import { useThreadTitleMutation } from "@/entities/threads/useThreadTitleMutation";
import { useThreadData } from "@/features/conversation/threadData";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { EditableTitle } from "./EditableTitle";

/** The name of a group with what stands under it. */
export function ChatTitle(props: { canEdit: boolean; subtitle: string }) {
  const { t } = useI18n();
  const { name, teamId, id, resource, streamId, customTitle } = useThreadData(({ about }) => about);
  const client = useQueryClient();
  const rename = useThreadTitleMutation({
    teamId,
    threadId: id,
    resource,
    streamId,
    onSaved(answer) {
      // Only a chat inside a team has its cache patched from the answer; other resources skip this
      // step.
      if (teamId && resource === "chat") applyChatResponse(client, teamId, id, answer);
    },
  });
  return (
    <EditableTitle {...props} {...rename} name={name} customTitle={customTitle} label={t("Название чата")} />
  );
}
