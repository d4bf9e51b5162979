import { useMemo } from "react";
import { getThreadAttachment, getThreadAttachmentUrl } from "@/entities/attachments/api";
import type { AttachmentSource } from "@/entities/attachments/sourceOverride";
import { chatResourceKind } from "@/shared/lib/addresses/threadPaths";

/** Null where the files of a chat come the same way as those of other threads. */
export function useChatAttachmentSource(teamId: string, chatId: string): AttachmentSource | null {
  const resource = chatResourceKind();
  return useMemo(
    () =>
      resource === "chat"
        ? {
            scope: "chat-room",
            fetchBlob: (attachmentId, options) =>
              getThreadAttachment(teamId, chatId, attachmentId, { ...options, resource }),
            fetchUrl: (attachmentId, options) =>
              getThreadAttachmentUrl(teamId, chatId, attachmentId, { ...options, resource }),
          }
        : null,
    [teamId, chatId, resource],
  );
}
