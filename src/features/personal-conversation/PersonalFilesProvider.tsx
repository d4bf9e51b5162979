import { type ReactNode, useMemo } from "react";
import { type AttachmentSource, AttachmentSourceProvider } from "@/entities/attachments/sourceOverride";
import { downloadPersonalAttachment } from "@/entities/personal-chats/api";

/** Below it files are those of a personal chat. */
export function PersonalFilesProvider({ chatId, children }: { chatId: string; children: ReactNode }) {
  const source = useMemo<AttachmentSource>(
    () => ({
      scope: "personal-chat",
      fetchBlob: (attachmentId, options) => downloadPersonalAttachment(chatId, attachmentId, options),
    }),
    [chatId],
  );
  return <AttachmentSourceProvider value={source}>{children}</AttachmentSourceProvider>;
}
