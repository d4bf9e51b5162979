import { Ellipsis, Maximize2, Minimize2, X } from "lucide-react";
import { windowActions } from "@/features/detached-windows/windowActions";
import { usePanelMaximizeStore } from "@/features/workspace-panes/maximizeStore";
import { useIsDetachedWindow } from "@/shared/lib/detachedWindow/detachedWindowStore";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { sidebarModeTransition } from "@/shared/lib/theme/sidebarModeTransition";
import { CHAT_HEADER_ROUND_BUTTON_CLASS } from "@/shared/ui/chatStyles";
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuGroup,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuTrigger,
} from "@/shared/ui/DropdownMenu";
import { WindowButton } from "@/widgets/chat-header/WindowButton";

interface StreamWindowControlsProps {
  streamId: string;
  onClose: () => void;
  /** Into one menu. */
  isFolded: boolean;
  /** Heads the menu where the toolbar doesn't show it. */
  title?: string;
}

/** Closes or enlarges the pages of a stream, and moves them into a window of their own. */
export function StreamWindowControls({ streamId, onClose, isFolded, title }: StreamWindowControlsProps) {
  const { t } = useI18n();
  const isAlone = useIsDetachedWindow("stream");
  const isMaximized = usePanelMaximizeStore(({ maximizedStreamId }) => maximizedStreamId === streamId);
  const ownActions = [
    { icon: X, label: t("Закрыть команду"), onClick: onClose },
    {
      icon: isMaximized ? Minimize2 : Maximize2,
      label: isMaximized ? t("Свернуть команду") : t("Развернуть команду"),
      isPressed: isMaximized,
      onClick: () =>
        sidebarModeTransition(() => usePanelMaximizeStore.getState().toggleStreamMaximized(streamId)),
    },
  ];
  const actions = [
    ...(isAlone ? [] : ownActions),
    ...windowActions({ kind: "stream", id: streamId }, onClose),
  ];
  if (!isFolded) return actions.map((action) => <WindowButton key={action.label} {...action} />);
  return (
    <DropdownMenu>
      <DropdownMenuTrigger title={t("Ещё")} aria-label={t("Ещё")} className={CHAT_HEADER_ROUND_BUTTON_CLASS}>
        <Ellipsis aria-hidden className="size-[18px]" />
      </DropdownMenuTrigger>
      <DropdownMenuContent sideOffset={6}>
        <DropdownMenuGroup>
          {title && <DropdownMenuLabel className="max-w-64 truncate">{title}</DropdownMenuLabel>}
          {actions.map(({ icon: Icon, label, onClick }) => (
            <DropdownMenuItem key={label} onClick={onClick}>
              <Icon aria-hidden />
              {label}
            </DropdownMenuItem>
          ))}
        </DropdownMenuGroup>
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
