import { messagePlainText } from "@/entities/messages/plainText";
import { attachmentSummaryText } from "@/entities/messages/preview";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import type { MessageRowProps } from "./messageRowProps";

/** Whose message it is and how it begins: others may have moved it out of sight meanwhile. */
export function MessageInQuestion({
  message: { authorName, text, attachments, type, sticker },
  mentionLookup,
  isOwn,
}: Pick<MessageRowProps, "message" | "mentionLookup"> & { isOwn: boolean }) {
  const { t } = useI18n();
  const words = messagePlainText(text, mentionLookup) || attachmentSummaryText(attachments, type, sticker);
  return (
    <span className="mb-2 line-clamp-2 border-primary border-s-[3px] ps-2 text-start text-foreground">
      <bdi className="font-medium">{isOwn ? t("Вы") : authorName || t("Собеседник")}</bdi>
      {words && (
        <>
          : <bdi>{words}</bdi>
        </>
      )}
    </span>
  );
}
