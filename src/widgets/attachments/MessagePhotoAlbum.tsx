import { Fragment, type ReactNode } from "react";
import type { MessageAttachment } from "@/entities/attachments/records";

interface MessagePhotoAlbumProps<Attachment extends MessageAttachment> {
  attachments: readonly Attachment[];
  renderCell: (attachment: Attachment) => ReactNode;
}

const SHAPES: Record<number, string> = {
  2: "aspect-2/1 grid-cols-2",
  3: "aspect-square grid-cols-2 grid-rows-2 *:first:row-span-2",
  4: "aspect-square grid-cols-2 grid-rows-2",
};

/** The pictures of one message, put together to one. */
export function MessagePhotoAlbum<Attachment extends MessageAttachment>({
  attachments,
  renderCell,
}: MessagePhotoAlbumProps<Attachment>) {
  const shape = SHAPES[attachments.length] ?? "grid-cols-3 *:aspect-square";
  return (
    <div
      data-testid="message-photo-album"
      className={`mt-2 grid w-[360px] max-w-full gap-0.5 overflow-hidden rounded-xl *:min-h-0 *:min-w-0 ${shape}`}
    >
      {attachments.map((attachment, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: ids change once a message is sent, and its pictures stay
        <Fragment key={index}>{renderCell(attachment)}</Fragment>
      ))}
    </div>
  );
}
