import type { MediaItem } from "@/entities/attachments/mediaItem";

export interface MediaPreviewProps {
  media: readonly MediaItem[];
  initialIndex: number;
  teamId: string | null | undefined;
  threadId: string | number;
  onClose: () => void;
}

export function MediaPreview(_props: MediaPreviewProps) {
  throw new Error("Not there yet");
}
