import type { AttachmentUnavailableReason, MessageAttachment } from "@/entities/attachments/records";

export interface AttachmentOpenState {
  open: () => void;
  isDownloading: boolean;
  /** From 0 to 1 while the bytes come in; null when nobody knows. */
  progress: number | null;
  disabled: boolean;
  unavailable: AttachmentUnavailableReason | null;
  isPreparing: boolean;
}

export function useAttachmentOpen(
  _threadId: string | number,
  _attachment: MessageAttachment,
  _teamId: string | null | undefined,
): AttachmentOpenState {
  throw new Error("Not there yet");
}
