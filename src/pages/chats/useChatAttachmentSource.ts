import { useMemo } from "react";
import type { AttachmentSource } from "@/entities/attachments/sourceOverride";
import { chatResourceKind } from "@/shared/lib/addresses/threadPaths";
import { loadAfterStart } from "@/shared/lib/react/afterStart";

const attachments = loadAfterStart(() => import("@/entities/attachments/api"));

/** Null where the files of a chat come the same way as those of other threads. */
export function useChatAttachmentSource(teamId: string, chatId: string): AttachmentSource | null {
  const resource = chatResourceKind();
  return useMemo(
    () =>
      resource === "chat"
        ? {
            scope: "chat-room",
            async fetchBlob(attachmentId, options) {
              const { getThreadAttachment } = await attachments.load();
              return getThreadAttachment(teamId, chatId, attachmentId, { ...options, resource });
            },
            async fetchUrl(attachmentId, options) {
              const { getThreadAttachmentUrl } = await attachments.load();
              return getThreadAttachmentUrl(teamId, chatId, attachmentId, { ...options, resource });
            },
          }
        : null,
    [teamId, chatId, resource],
  );
}
