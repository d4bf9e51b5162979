/*
 * Renders the floating bar for chosen messages: how many there are and what can be done with them.
 * It holds no state and only calls back to its owner. Two rules decide about the buttons: a
 * missing callback hides copying or deleting, while an unsuitable count disables a button that
 * stays visible.
 */
import { Copy, Forward, Trash2, X } from "lucide-react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";

interface SelectionModeBarProps {
  count: number;
  onForward: () => void;
  onCancel: () => void;
  /**
   * Left out when there is no text to copy; the button is then not rendered at all.
   */
  onCopy?: () => void;
  onDelete?: () => void;
}

/**
 * Limits forwarding only. With six messages chosen, copying and deleting still work.
 */
const MAX_FORWARDED = 5;

export function SelectionModeBar({ count, onForward, onCancel, onCopy, onDelete }: SelectionModeBarProps) {
  const { t } = useI18n();
  // Five messages pass, six disable the button and give the surrounding span its `title`, which
  // still answers to the pointer when the button does not.
  const isTooMany = count > MAX_FORWARDED;
  return (
    <section
      aria-label={t("Режим выделения сообщений")}
      className="fixed bottom-6 left-1/2 z-popover flex -translate-x-1/2 items-center gap-1 rounded-2xl border border-border bg-popover p-1.5 text-popover-foreground shadow-popover transition duration-popup ease-out starting:translate-y-3 starting:opacity-0"
    >
      <TooltipIconButton
        tooltip={t("Отменить выделение (Esc)")}
        aria-label={t("Отменить выделение")}
        onClick={onCancel}
      >
        <X aria-hidden />
      </TooltipIconButton>
      <span aria-live="polite" className="me-3 whitespace-nowrap font-medium text-sm tabular-nums">
        {t("Выбрано {{count}}", { count })}
      </span>
      {onCopy && (
        <TooltipIconButton tooltip={t("Копировать")} disabled={count === 0} onClick={onCopy}>
          <Copy aria-hidden />
        </TooltipIconButton>
      )}
      {onDelete && (
        <TooltipIconButton
          tooltip={t("Удалить")}
          disabled={count === 0}
          onClick={onDelete}
          className="text-destructive hover:bg-destructive-soft"
        >
          <Trash2 aria-hidden />
        </TooltipIconButton>
      )}
      {/* A disabled button has no tooltip. */}
      <span
        title={
          isTooMany ? t("Переслать можно до {{max}} сообщений за раз", { max: MAX_FORWARDED }) : undefined
        }
      >
        <Button disabled={count === 0 || isTooMany} onClick={onForward} className="ms-1">
          <Forward aria-hidden />
          {t("Переслать")}
        </Button>
      </span>
    </section>
  );
}
