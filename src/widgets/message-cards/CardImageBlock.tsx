/*
 * Draws the picture of an image block from the attachments that came with the message, and works
 * out which attachments are left to show outside the card. Both go through the same lookup by type
 * and name, so the picture that a block draws is also the one taken out of the rest.
 */
import type { MessageAttachment } from "@/entities/attachments/records";
import type { MessageCard } from "@/entities/messages/cards";
import { AttachmentImage } from "@/widgets/attachments/AttachmentImage";
import { OWN_GESTURES } from "./cardLooks";
import type { CardBlockProps } from "./cardState";

const findPicture = (attachments: readonly MessageAttachment[], name: string) =>
  attachments.find((attachment) => attachment.type === "media" && attachment.name === name);

/** A picture that came with the message. */
export function CardImageBlock({ block: { att, aspect = 1.5 }, card }: CardBlockProps<"image">) {
  const picture = findPicture(card.attachments, att);
  // A name that no media attachment has draws nothing, and the other blocks of the card are not
  // affected.
  if (!picture) return null;
  return (
    <div className="overflow-hidden rounded-lg" style={{ aspectRatio: aspect }} {...OWN_GESTURES}>
      <AttachmentImage
        {...card.place}
        attachment={picture}
        cover
        onOpenPreview={() => card.openPicture?.(picture)}
      />
    </div>
  );
}

/** What is left to show under the card. */
export function withoutCardPictures(
  attachments: readonly MessageAttachment[],
  { blocks }: MessageCard,
): MessageAttachment[] {
  // The lookup returns the attachment object itself and `includes` compares by identity, so of two
  // pictures with the same name only the first is taken out and the second stays.
  const shown = blocks.map((block) =>
    block.t === "image" ? findPicture(attachments, block.att) : undefined,
  );
  return attachments.filter((attachment) => !shown.includes(attachment));
}
