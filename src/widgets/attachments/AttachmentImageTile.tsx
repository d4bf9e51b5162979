import type { MessageAttachment } from "@/entities/attachments/records";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Skeleton } from "@/shared/ui/skeleton/Skeleton";
import { useAttachmentFile } from "./useAttachmentFile";

interface AttachmentImageTileProps {
  teamId: string | null | undefined;
  threadId: string | number;
  attachment: MessageAttachment;
  /** Width by height. */
  aspect: number;
}

/** A picture as a part of something else, such as a card. */
export function AttachmentImageTile({ attachment, aspect, ...place }: AttachmentImageTileProps) {
  const { t } = useI18n();
  const { src, ref, onMediaError } = useAttachmentFile({ attachment, ...place });
  return (
    <div ref={ref} style={{ aspectRatio: aspect }} className="relative w-full overflow-hidden rounded-lg">
      {src ? (
        <img
          src={src}
          alt={attachment.name || t("Вложение")}
          decoding="async"
          className="absolute inset-0 size-full object-cover"
          onError={onMediaError}
        />
      ) : (
        <Skeleton className="absolute inset-0 rounded-none" />
      )}
    </div>
  );
}
