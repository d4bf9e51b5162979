import { Quote } from "lucide-react";
import type { ReactNode } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";

interface ReplyQuoteHeaderProps {
  authorName?: string;
  previewText?: string;
  /** The reply quotes a part of the message. */
  isQuote?: boolean;
  /** Stands for a message without text. */
  thumbnail?: ReactNode;
  fallbackText?: string;
  onJump?: () => void;
}

/** What a message answers. */
export function ReplyQuoteHeader({
  authorName,
  previewText,
  isQuote = false,
  thumbnail,
  fallbackText,
  onJump,
}: ReplyQuoteHeaderProps) {
  const { t } = useI18n();
  const content = (
    <>
      <span className="flex max-w-full items-center gap-1 font-medium text-primary text-xs">
        <span className="truncate">
          {authorName ? t("Ответ на {{name}}", { name: authorName }) : t("Ответ на сообщение")}
        </span>
        {isQuote && <Quote role="img" aria-label={t("Цитата")} className="size-3" />}
      </span>
      <span
        className={mergeClassNames(
          "flex h-8 w-full shrink-0 items-center text-bubble-meta text-ui",
          !previewText && thumbnail ? "mt-1 mb-1.5" : "-mt-1",
        )}
      >
        {previewText ? (
          <bdi className="truncate">{previewText.replace(/[\r\n]+/g, " ")}</bdi>
        ) : (
          (thumbnail ?? (
            <span className="truncate">{fallbackText ?? t("Нажмите, чтобы перейти к сообщению")}</span>
          ))
        )}
      </span>
    </>
  );
  const className =
    "mb-1 flex max-h-20 w-full min-w-0 flex-col overflow-hidden rounded-md border-primary border-l-[3px] bg-(--inset) px-2 pt-1 text-left";
  if (!onJump) return <div className={className}>{content}</div>;
  return (
    <button
      type="button"
      title={
        authorName
          ? t("Перейти к цитируемому сообщению от {{name}}", { name: authorName })
          : t("Перейти к цитируемому сообщению")
      }
      className={mergeClassNames(
        className,
        "outline-none transition-colors duration-hover hover:bg-(--inset-hover) focus-visible:focus-ring",
      )}
      onClick={onJump}
    >
      {content}
    </button>
  );
}
