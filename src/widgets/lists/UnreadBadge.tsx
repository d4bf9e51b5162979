import { AtSign, Heart } from "lucide-react";
import { formatBadgeCount } from "@/shared/lib/format/badge";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";

const MARK_CLASS = "flex h-5 min-w-5 items-center justify-center rounded-full font-semibold text-tiny";

interface UnreadBadgeProps {
  count: number;
  isMentioned?: boolean;
  /** "mentions" keeps the count quiet: only mentions call the viewer. */
  mode?: "all" | "participating" | "mentions";
  mentionCount?: number;
  reactionCount?: number;
  className?: string;
}

/** The marks are read out as words, with the full numbers. */
export function UnreadBadge({
  count,
  isMentioned = false,
  mode = "all",
  mentionCount,
  reactionCount = 0,
  className,
}: UnreadBadgeProps) {
  const { t } = useI18n();
  const isQuiet = mode === "mentions";
  const mentions = isQuiet ? (mentionCount ?? Number(isMentioned)) : Number(isMentioned);
  if (count <= 0 && mentions <= 0 && reactionCount <= 0) return null;

  const words = () => {
    if (isQuiet && mentions > 0) return t("{{count}} непрочитанное упоминание", { count: mentions });
    if (count <= 0) return mentions > 0 && t("Есть упоминание");
    if (mentions > 0) return t("{{count}} непрочитанное сообщение, есть упоминание", { count });
    return t("{{count}} непрочитанное сообщение", { count });
  };
  const reactionWords = reactionCount > 0 && t("{{count}} новая реакция", { count: reactionCount });

  const mentionMark = mentions > 0 && (
    <span
      aria-hidden
      data-testid="unread-badge-mention"
      className={mergeClassNames(
        MARK_CLASS,
        "gap-0.5 bg-mention text-mention-foreground",
        mentions > 1 && "px-1.5",
      )}
    >
      <AtSign className="size-3 stroke-[2.25]" />
      {mentions > 1 && formatBadgeCount(mentions)}
    </span>
  );
  const countMark = count > 0 && (
    <span
      aria-hidden
      data-testid={isQuiet ? "unread-badge-total-muted" : undefined}
      className={mergeClassNames(
        MARK_CLASS,
        "px-1.5",
        isQuiet ? "bg-unread-quiet text-unread-quiet-foreground" : "bg-unread text-unread-foreground",
      )}
    >
      {formatBadgeCount(count)}
    </span>
  );

  return (
    <span
      data-testid="unread-badge"
      data-mode={isQuiet ? "mentions" : undefined}
      className={mergeClassNames("inline-flex shrink-0 items-center gap-1", className)}
    >
      <span className="sr-only">{[words(), reactionWords].filter(Boolean).join(", ")}</span>
      {reactionCount > 0 && (
        <span
          aria-hidden
          data-testid="unread-badge-reaction"
          className={mergeClassNames(MARK_CLASS, "bg-destructive text-destructive-foreground")}
        >
          <Heart className="size-3 fill-current" />
        </span>
      )}
      {isQuiet ? countMark : mentionMark}
      {isQuiet ? mentionMark : countMark}
    </span>
  );
}
