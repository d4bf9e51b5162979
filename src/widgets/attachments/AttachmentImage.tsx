import type { MessageAttachment } from "@/entities/attachments/records";

export interface MediaViewProps {
  teamId: string | null | undefined;
  threadId: string | number;
  attachment: MessageAttachment;
  onOpenPreview: (src: string) => void;
  className?: string;
  /** Takes the full width that it is given, with its own shape. */
  fill?: boolean;
  /** What scrolls; the window when there is none. */
  scrollRoot?: Element | null;
  /** The size that the file turned out to have. */
  onDimensions?: (width: number, height: number) => void;
}

export function AttachmentImage(_props: MediaViewProps & { cover?: boolean }) {
  throw new Error("Not there yet");
}
