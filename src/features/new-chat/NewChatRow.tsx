import { ArrowRight } from "lucide-react";
import type { ReactNode } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Badge } from "@/shared/ui/Badge";
import { Checkbox } from "@/shared/ui/Checkbox";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";

interface NewChatRowProps {
  name: string;
  hint?: string;
  avatar: ReactNode;
  isTicked: boolean;
  /** Somebody is ticked, so a click ticks too. */
  isSelecting: boolean;
  hasChat?: boolean;
  /** He doesn't want to hear from the viewer. */
  isBlocked?: boolean;
  onOpen: () => void;
  onToggle: () => void;
}

/** Somebody to write to at once, or to tick for a group. */
export function NewChatRow({
  name,
  hint,
  avatar,
  isTicked,
  isSelecting,
  hasChat = false,
  isBlocked = false,
  onOpen,
  onToggle,
}: NewChatRowProps) {
  const { t } = useI18n();
  const isOff = isBlocked && (isSelecting || !hasChat);
  const note = isBlocked ? t("Написать нельзя") : hint;
  return (
    <li className="flex min-h-12 items-center rounded-xl ps-3 [contain-intrinsic-size:auto_48px] [content-visibility:auto] has-focus-visible:bg-accent hover:bg-accent">
      <Checkbox
        aria-label={t("Отметить {{name}}", { name })}
        checked={isTicked}
        disabled={isBlocked}
        onCheckedChange={onToggle}
      />
      <button
        type="button"
        data-picker-row
        disabled={isOff}
        onClick={isSelecting ? onToggle : onOpen}
        className={mergeClassNames(
          "flex min-h-12 min-w-0 flex-1 items-center gap-3 rounded-xl px-3 py-1.5 text-start outline-none -outline-offset-3 focus-visible:focus-field",
          isOff && "opacity-60",
        )}
      >
        {avatar}
        <span className="min-w-0 flex-1">
          <bdi className="block truncate font-medium text-sm">{name}</bdi>
          {note && <span className="block truncate text-muted-foreground text-xs">{note}</span>}
        </span>
        {!isSelecting && hasChat && <Badge variant="secondary">{t("Открыт")}</Badge>}
        {!isSelecting && !isOff && <ArrowRight aria-hidden className="size-4 text-faint-foreground" />}
      </button>
    </li>
  );
}
