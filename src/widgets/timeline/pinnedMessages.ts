import { type MentionNameResolver, messagePlainText } from "@/entities/messages/plainText";
import { stickerPreview } from "@/entities/messages/preview";
import type { PinnedMessage } from "@/entities/threads/pinnedMessages";
import { translate } from "@/shared/lib/i18n/translate";

/** The oldest pin first. */
export const orderPinnedMessages = (pins: readonly PinnedMessage[]): PinnedMessage[] =>
  pins.toSorted((a, b) => (a.pinnedAt ?? 0) - (b.pinnedAt ?? 0) || (String(a.id) < String(b.id) ? -1 : 1));

/** One line that stands for a pinned message. */
export function pinnedMessagePreviewText(
  {
    text,
    message,
    attachments,
  }: Pick<PinnedMessage, "text" | "attachments"> & {
    message: Pick<PinnedMessage["message"], "sticker">;
  },
  resolveName?: MentionNameResolver,
): string {
  return (
    messagePlainText(text, resolveName) ||
    stickerPreview(message.sticker) ||
    attachments[0]?.name ||
    translate("Вложение")
  );
}
