import { File as FileIcon, LoaderCircle } from "lucide-react";
import type { DragEvent } from "react";
import { setAttachmentDragData } from "@/entities/attachments/dragData";
import { attachmentDisplayName, mediaDownloadFileName } from "@/entities/attachments/names";
import type { MessageAttachment } from "@/entities/attachments/records";
import { attachmentUnavailableText } from "@/entities/attachments/texts";
import { formatAttachmentDate } from "@/shared/lib/format/dates";
import { formatAttachmentSize } from "@/shared/lib/format/fileSize";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { AttachmentExpiryBadge } from "./AttachmentExpiryBadge";
import { AttachmentRow, AttachmentRowIcon, type AttachmentRowVariant } from "./AttachmentRow";
import { useAttachmentOpen } from "./useAttachmentOpen";

interface AttachmentFileCardProps {
  teamId: string | null | undefined;
  threadId: string;
  attachment: MessageAttachment & { createdAt?: number };
  variant?: AttachmentRowVariant;
}

/** A file in the list of a conversation's files. */
export function AttachmentFileCard({
  teamId,
  threadId,
  attachment,
  variant = "flat",
}: AttachmentFileCardProps) {
  const { t } = useI18n();
  const { open, isDownloading, progress, disabled, unavailable, isPreparing } = useAttachmentOpen(
    threadId,
    attachment,
    teamId,
  );
  const { id, url, extension, size, expiresAt, createdAt } = attachment;
  const date = formatAttachmentDate(createdAt);
  const meta = unavailable ? (
    attachmentUnavailableText(unavailable)
  ) : isPreparing ? (
    t("Файл готовится…")
  ) : expiresAt ? (
    <span className="flex items-center gap-1.5">
      <span className="truncate">{date}</span>
      <AttachmentExpiryBadge expiresAt={expiresAt} />
    </span>
  ) : (
    date
  );
  const drag = {
    draggable: true,
    onDragStart: (event: DragEvent) =>
      setAttachmentDragData(event, {
        kind: "file",
        id,
        name: mediaDownloadFileName(attachment.name, extension),
        url,
        extension,
        size,
      }),
  };
  return (
    <AttachmentRow
      {...(variant === "card" && drag)}
      variant={variant}
      leading={
        <AttachmentRowIcon variant={variant}>
          {isDownloading ? <LoaderCircle className="animate-spin" /> : <FileIcon />}
        </AttachmentRowIcon>
      }
      title={attachmentDisplayName(attachment)}
      meta={meta}
      trailing={
        isDownloading && progress !== null ? `${Math.round(progress * 100)}%` : formatAttachmentSize(size)
      }
      onClick={disabled ? undefined : open}
    />
  );
}
