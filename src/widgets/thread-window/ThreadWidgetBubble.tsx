import { MessageCircle, X } from "lucide-react";
import type { PointerEventHandler, RefObject } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";

interface ThreadWidgetBubbleProps {
  /** What a drag moves. */
  containerRef: RefObject<HTMLDivElement | null>;
  title: string;
  unreadCount: number;
  onPointerDown: PointerEventHandler<HTMLElement>;
  onExpand: () => void;
  onClose: () => void;
}

export function ThreadWidgetBubble({
  containerRef,
  title,
  unreadCount,
  onPointerDown,
  onExpand,
  onClose,
}: ThreadWidgetBubbleProps) {
  const { t } = useI18n();
  const shownTitle = title || t("Чат");
  return (
    <div
      ref={containerRef}
      className="fixed top-0 left-0 z-widget flex h-14 w-[280px] items-center rounded-full border bg-popover pr-2 shadow-popover contain-[layout_paint]"
    >
      <button
        type="button"
        aria-label={t("Развернуть виджет чата: {{title}}", { title: shownTitle })}
        title={shownTitle}
        onPointerDown={onPointerDown}
        onClick={onExpand}
        className="flex h-full min-w-0 flex-1 touch-none items-center gap-3 rounded-full pl-2 text-start outline-none focus-visible:focus-ring-inside"
      >
        <span className="relative flex size-10 shrink-0 items-center justify-center rounded-full bg-primary-soft text-primary">
          <MessageCircle aria-hidden className="size-5" />
          {unreadCount > 0 && (
            <span
              role="img"
              aria-label={t("{{count}} непрочитанных сообщений", { count: unreadCount })}
              className="absolute -top-1 -right-1 flex h-5 min-w-5 items-center justify-center rounded-full bg-unread px-1.5 font-semibold text-tiny text-unread-foreground ring-2 ring-popover"
            >
              {unreadCount > 99 ? "99+" : unreadCount}
            </span>
          )}
        </span>
        <span className="min-w-0 flex-1">
          <span className="block truncate font-semibold text-sm">{shownTitle}</span>
          <span className="block text-muted-foreground text-xs">
            {unreadCount > 0 ? t("{{count}} новых", { count: unreadCount }) : t("Нажмите, чтобы открыть")}
          </span>
        </span>
      </button>
      <TooltipIconButton size="icon-sm" tooltip={t("Закрыть виджет")} onClick={onClose}>
        <X aria-hidden />
      </TooltipIconButton>
    </div>
  );
}
