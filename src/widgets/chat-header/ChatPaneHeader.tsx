import { ChevronLeft, Maximize2, Minimize2, X } from "lucide-react";
import type { ReactNode } from "react";
import type { WindowSurface } from "@/features/detached-windows/openers";
import { useWayBackToResults } from "@/features/search/foundPages";
import { useIsDetachedWindow } from "@/shared/lib/detachedWindow/detachedWindowStore";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { drawnAfterStart } from "@/shared/lib/react/afterStart";
import { NOTICE_ROOM_CLASS } from "@/shared/ui/chatStyles";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { ChatHeaderIdentity } from "./ChatHeaderIdentity";
import { WindowButton } from "./WindowButton";

const SurfaceWindowButtons = drawnAfterStart(() => import("./SurfaceWindowButtons"));

export interface PaneWindowProps {
  /** On phones: the way back stands in the place of the window's buttons. */
  showBackButton?: boolean;
  onBack?: () => void;
  backLabel?: string;
  /** It lies over the page, to which its way back leads. */
  isOverPage?: boolean;
  onClose?: () => void;
  closeLabel?: string;
  onToggleMaximize?: () => void;
  maximizeLabel?: string;
  isMaximized?: boolean;
  /** On wide screens, before the window's buttons. */
  firstWindowButton?: ReactNode;
  /** What can move into a window of its own, where it is neither closed nor enlarged. */
  surface?: WindowSurface;
  /** After the window's buttons. */
  moreWindowButtons?: ReactNode;
}

interface ChatPaneHeaderProps extends PaneWindowProps {
  avatar?: ReactNode;
  title?: ReactNode;
  subtitle?: ReactNode;
  onOpenDetails?: () => void;
  detailsLabel?: string;
  /** In place of avatar, title and subtitle. */
  identity?: ReactNode;
  actions?: ReactNode;
  callSlot?: ReactNode;
}

/** Heads every pane that shows one conversation. */
export function ChatPaneHeader({
  avatar,
  title,
  subtitle,
  onOpenDetails,
  detailsLabel,
  identity,
  actions,
  callSlot,
  ...pane
}: ChatPaneHeaderProps) {
  const { t } = useI18n();
  const { showBackButton = false, surface } = pane;
  const isAlone = useIsDetachedWindow(surface?.kind, surface?.id) && surface !== undefined;
  return (
    <header
      className={mergeClassNames(
        NOTICE_ROOM_CLASS,
        "shrink-0 items-center border-b bg-background [--under:var(--background)]",
        showBackButton ? "flex h-13 gap-1 px-1" : "grid h-header grid-cols-[1fr_auto_1fr] gap-3 pr-3",
      )}
    >
      <div className="flex items-center gap-1.5">
        {showBackButton && !isAlone ? (
          <BackButton {...pane} />
        ) : (
          <WindowButtons {...pane} isAlone={isAlone} />
        )}
      </div>
      {identity ?? (
        <ChatHeaderIdentity
          avatar={avatar}
          title={title}
          subtitle={subtitle}
          onClick={onOpenDetails}
          label={detailsLabel ?? t("Открыть детали чата")}
          isCompact={showBackButton}
        />
      )}
      <div className="flex items-center justify-end gap-1.5">
        {actions}
        {callSlot}
      </div>
    </header>
  );
}

function BackButton({ onBack, backLabel, isOverPage }: PaneWindowProps) {
  const { t } = useI18n();
  const wayBackToResults = useWayBackToResults();
  const showResults = !isOverPage && wayBackToResults;
  return (
    <button
      type="button"
      aria-label={showResults ? t("Результаты поиска") : (backLabel ?? t("К списку чатов"))}
      onClick={showResults || onBack}
      className="flex size-touch items-center justify-center rounded-xl text-primary outline-none focus-visible:focus-ring"
    >
      <ChevronLeft aria-hidden className="size-6 rtl:rotate-180" />
    </button>
  );
}

function WindowButtons({
  onClose,
  closeLabel,
  onToggleMaximize,
  maximizeLabel,
  isMaximized = false,
  firstWindowButton,
  surface,
  moreWindowButtons,
  isAlone,
}: PaneWindowProps & { isAlone: boolean }) {
  const { t } = useI18n();
  return (
    <>
      {firstWindowButton}
      {onClose && !isAlone && (
        <WindowButton icon={X} label={closeLabel ?? t("Закрыть чат")} onClick={onClose} />
      )}
      {onToggleMaximize && !isAlone && (
        <WindowButton
          icon={isMaximized ? Minimize2 : Maximize2}
          label={maximizeLabel ?? (isMaximized ? t("Свернуть чат") : t("Развернуть чат"))}
          isPressed={isMaximized}
          onClick={onToggleMaximize}
        />
      )}
      {surface && <SurfaceWindowButtons surface={surface} onMoved={onClose} />}
      {moreWindowButtons}
    </>
  );
}
