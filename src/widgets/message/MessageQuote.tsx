import { useIsMessageGone } from "@/entities/messages/goneMessages";
import { messagePlainText, quotedPlainText } from "@/entities/messages/plainText";
import { rememberQuoteJump } from "@/entities/messages/quoteJump";
import { stickerPrimaryEmoji } from "@/entities/messages/sticker";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { AttachmentThumb } from "./laterParts";
import type { MessageRowProps } from "./messageRowProps";
import { ReplyQuoteHeader } from "./ReplyQuoteHeader";

type MessageQuoteProps = Pick<
  MessageRowProps,
  "message" | "replyToMessage" | "mentionLookup" | "onJumpToMessage" | "thread"
>;

export function MessageQuote({
  message: { replyToId, replyQuote, replyQuoteUnavailable },
  replyToMessage,
  mentionLookup,
  onJumpToMessage,
  thread,
}: MessageQuoteProps) {
  const { t } = useI18n();
  const isGone = useIsMessageGone(replyToId) && !replyToMessage;
  const isUnavailable = replyQuoteUnavailable || isGone;
  if (!replyToId) return null;

  const sticker = replyToMessage?.sticker;
  const previewText = replyQuote
    ? quotedPlainText(replyQuote.text, mentionLookup)
    : sticker
      ? `${t("Стикер")} ${stickerPrimaryEmoji(sticker)}`.trim()
      : messagePlainText(replyToMessage?.text ?? "", mentionLookup);
  const [attachment] = replyToMessage?.attachments ?? [];
  return (
    <ReplyQuoteHeader
      authorName={replyToMessage?.authorName}
      previewText={previewText}
      isQuote={Boolean(replyQuote)}
      thumbnail={
        attachment && (
          <span className="flex size-8 items-center justify-center overflow-hidden rounded-sm bg-accent-strong font-semibold text-2xs">
            <AttachmentThumb attachment={attachment} thread={thread} />
          </span>
        )
      }
      fallbackText={isUnavailable ? t("Сообщение недоступно") : undefined}
      onJump={
        onJumpToMessage && !isUnavailable
          ? () => {
              if (replyQuote) rememberQuoteJump(replyToId, replyQuote);
              onJumpToMessage(replyToId);
            }
          : undefined
      }
    />
  );
}
