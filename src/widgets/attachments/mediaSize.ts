import { useState } from "react";
import { getAttachmentDimensions, rememberAttachmentDimensions } from "@/entities/attachments/dimensions";
import type { MessageAttachment } from "@/entities/attachments/records";
import type { ImageSize } from "@/shared/lib/images/fitImageBox";

/** The size that a picture or video will have, so that its place is kept before it loads. */
export function knownMediaSize({ id, width, height }: MessageAttachment): ImageSize | null {
  return getAttachmentDimensions(id) ?? (width && height ? { width, height } : null);
}

export function useMediaSize(
  attachment: MessageAttachment,
  onDimensions?: (width: number, height: number) => void,
) {
  const [measured, setMeasured] = useState<ImageSize | null>(null);
  const measure = (width: number, height: number) => {
    if (!(width > 0 && height > 0)) return;
    rememberAttachmentDimensions(attachment.id, width, height);
    setMeasured({ width, height });
    onDimensions?.(width, height);
  };
  return { size: measured ?? knownMediaSize(attachment), isLoaded: measured !== null, measure };
}
