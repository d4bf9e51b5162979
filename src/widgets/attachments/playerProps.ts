import type { MessageAttachment } from "@/entities/attachments/records";

export interface PlayerProps {
  teamId: string | null | undefined;
  threadId: string | number;
  messageId: string;
  authorName: string;
  attachment: MessageAttachment;
}
