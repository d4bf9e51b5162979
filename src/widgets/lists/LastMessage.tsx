import { listedPlainText, type MentionNameResolver } from "@/entities/messages/plainText";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { afterLabel } from "@/shared/lib/text/direction";
import { summarizeSentences } from "@/shared/lib/text/sentences";
import { LineText } from "./LineText";
import type { ThreadRowData } from "./ThreadRow";

interface LastMessageProps {
  thread: Pick<ThreadRowData, "lastMessage" | "lastAuthor" | "lastMessageWithAuthor">;
  mentionLookup?: MentionNameResolver;
}

/** The last words of a conversation in one plain line. */
export function LastMessage({
  thread: { lastMessage = "", lastAuthor, lastMessageWithAuthor },
  mentionLookup,
}: LastMessageProps) {
  const { t } = useI18n();
  const preview = summarizeSentences(listedPlainText(lastMessage, mentionLookup));
  if (!preview) {
    return !lastAuthor && <p className="truncate text-muted-foreground text-ui">{t("Нет сообщений")}</p>;
  }
  return (
    <p className="truncate text-muted-foreground text-ui">
      <LineText text={lastAuthor && !lastMessageWithAuthor ? afterLabel(lastAuthor, preview) : preview} />
    </p>
  );
}
