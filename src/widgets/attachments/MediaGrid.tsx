import type { MessageAttachment } from "@/entities/attachments/records";

export interface MediaGridProps {
  attachments: readonly (MessageAttachment & { fromMessageId?: string })[];
  teamId: string | null | undefined;
  threadId: string | number;
  columns?: number;
  className?: string;
  scrollRoot?: Element | null;
}

export function MediaGrid(_props: MediaGridProps) {
  throw new Error("Not there yet");
}
