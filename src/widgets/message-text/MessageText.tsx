import { useContext, useMemo, useState } from "react";
import type { MessageAttachment } from "@/entities/attachments/records";
import { EmojiText } from "@/features/emoji/EmojiText";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { HoldPlaceContext } from "@/shared/ui/virtual-list/holdPlace";
import { jumboEmojiCount } from "./jumboEmoji";
import { joinBlankLines, trimLongText } from "./longText";
import { MessageMarkdown } from "./MessageMarkdown";
import type { MarkdownSurroundings } from "./markdownContext";

const JUMBO_CLASSES = [
  "",
  "text-[44px] leading-[52px]",
  "text-[36px] leading-[44px]",
  "text-[28px] leading-9",
];

interface MessageTextProps extends MarkdownSurroundings {
  text: string;
  messageId?: string;
  messageAttachments?: readonly MessageAttachment[];
  /** Messages that come while one reads are shown whole. */
  startsExpanded?: boolean;
  /** Also after it was shown folded. */
  mustUnfold?: boolean;
}

export function MessageText({
  text,
  messageAttachments,
  documentNameById,
  startsExpanded = false,
  mustUnfold = false,
  ...surroundings
}: MessageTextProps) {
  const { t } = useI18n();
  const holdPlace = useContext(HoldPlaceContext);
  const [isExpanded, setIsExpanded] = useState(startsExpanded);
  if (mustUnfold && !isExpanded) setIsExpanded(true);
  const { trimmed, wasTrimmed } = useMemo(
    () => (isExpanded ? { trimmed: joinBlankLines(text), wasTrimmed: false } : trimLongText(text)),
    [text, isExpanded],
  );
  const documentNames = useMemo(
    () => withAttachedDocuments(documentNameById, messageAttachments),
    [documentNameById, messageAttachments],
  );

  const jumboCount = !messageAttachments?.length ? jumboEmojiCount(trimmed) : 0;
  if (jumboCount > 0) {
    return (
      <div
        data-testid="jumbo-emoji"
        className={mergeClassNames("whitespace-nowrap", JUMBO_CLASSES[jumboCount])}
      >
        <EmojiText text={trimmed} />
      </div>
    );
  }
  return (
    <>
      <MessageMarkdown
        {...surroundings}
        content={trimmed}
        documentNameById={documentNames}
        className="text-message"
      />
      {wasTrimmed && (
        <button
          type="button"
          className="me-24 self-start rounded-xs font-medium text-primary text-ui outline-none hover:underline focus-visible:focus-ring"
          onClick={(event) => {
            event.stopPropagation();
            holdPlace();
            setIsExpanded(true);
          }}
        >
          {t("Показать полностью…")}
        </button>
      )}
    </>
  );
}

function withAttachedDocuments(
  known: ReadonlyMap<string, string> | undefined,
  attachments: readonly MessageAttachment[] = [],
): ReadonlyMap<string, string> | undefined {
  const attached = attachments.flatMap(({ id, type, name }) =>
    type === "document" && name?.trim() ? [[id, name] as const] : [],
  );
  return attached.length > 0 ? new Map([...(known ?? []), ...attached]) : known;
}
