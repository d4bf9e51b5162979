import type { MessageAttachment } from "@/entities/attachments/records";
import { useAttachmentSource } from "@/entities/attachments/useAttachmentSource";
import { attachmentKindTag } from "./attachmentLabels";
import type { MessageRowProps } from "./messageRowProps";

interface AttachmentThumbProps {
  attachment: MessageAttachment;
  thread: Pick<MessageRowProps["thread"], "teamId" | "id" | "streamId">;
}

/** The picture of an answered message, or what kind of file it is. */
export default function AttachmentThumb({
  attachment,
  thread: { teamId, id, streamId },
}: AttachmentThumbProps) {
  const tag = attachmentKindTag(attachment);
  const { src, onMediaError } = useAttachmentSource(teamId, id, attachment.id, {
    enabled: tag === "IMG" && !attachment.url,
    streamId,
    expiresAt: attachment.expiresAt,
    uploadStatus: attachment.uploadStatus,
  });
  const pictureUrl = tag === "IMG" ? (attachment.url ?? src) : null;
  if (!pictureUrl) return tag;
  return (
    <img
      src={pictureUrl}
      alt={tag}
      loading="lazy"
      decoding="async"
      className="size-full object-cover"
      onError={onMediaError}
    />
  );
}
