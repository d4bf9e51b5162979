import type { MessageAttachment } from "@/entities/attachments/records";

export interface PlayerProps {
  teamId: string | null | undefined;
  threadId: string;
  messageId: string;
  authorName: string;
  attachment: MessageAttachment;
}
