import type { MessageAttachment } from "@/entities/attachments/records";

interface AttachmentFileCardProps {
  teamId: string | null | undefined;
  threadId: string | number;
  attachment: MessageAttachment & { createdAt?: number };
  variant?: "flat" | "card";
}

export function AttachmentFileCard(_props: AttachmentFileCardProps) {
  throw new Error("Not there yet");
}
