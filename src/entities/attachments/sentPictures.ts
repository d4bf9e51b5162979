import { getFileImageSize } from "@/shared/lib/images/fileImageSize";
import { registerResetStep } from "@/shared/lib/session/resetSteps";
import type { MessageAttachment } from "./records";

/** The service may turn or shrink a picture: later its own version is to be seen. */
const KEEP_MS = 600_000;

const pictures = new Map<string, File>();
registerResetStep(() => pictures.clear());

/** What was sent from here needn't be fetched to be shown. */
export const getSentPicture = (attachmentId: string) => pictures.get(attachmentId);

/** The picture's file may have been changed or deleted on the disk. */
export const forgetSentPicture = (attachmentId: string) => void pictures.delete(attachmentId);

/** Takes the files in the order of their attachments. */
export function keepSentPictures(attachments: readonly MessageAttachment[], files: readonly File[]): void {
  for (const [index, { id }] of attachments.entries()) {
    const file = files[index];
    // Only a picture that this browser could show has a size.
    if (!file || !getFileImageSize(file)) continue;
    pictures.set(id, file);
    setTimeout(() => pictures.delete(id), KEEP_MS);
  }
}
