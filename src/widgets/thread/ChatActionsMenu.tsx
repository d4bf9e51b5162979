import {
  CircleDot,
  Ellipsis,
  FolderInput,
  Link,
  LogOut,
  type LucideIcon,
  PanelLeft,
  PanelRightClose,
  PanelRightOpen,
  Pin,
  PinOff,
  Trash2,
} from "lucide-react";
import { useAdministeredStreamIds } from "@/entities/streams/queries";
import { useThreadSurfaceStore } from "@/features/conversation/surfaceStore";
import { useThreadCallbacks } from "@/features/conversation/threadCallbacks";
import { useThreadData } from "@/features/conversation/threadData";
import { useThreadSurfaceContext } from "@/features/conversation/threadSurface";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { lazyAfterStart } from "@/shared/lib/react/afterStart";
import { useMenuPlace } from "@/shared/ui/useMenuPlace";
import { threadMenuVisibility } from "./headerRules";
import { useChatPin } from "./useChatPin";

const ActionsMenu = lazyAfterStart(() => import("./ActionsMenu"));

const NO_STREAMS: never[] = [];

export interface MenuEntry {
  text: string;
  icon: LucideIcon;
  /** With the stream that was chosen, and the status there. */
  onSelect: (streamId?: string, statusId?: string) => void;
  isDestructive?: boolean;
  /** Why it can't be done now. */
  refusal?: string;
  /** The menu asks for one of these first. */
  streams?: readonly { id: string; title: string }[];
}

/** What one can do with the chat as a whole. Nothing is drawn while there is nothing to do. */
export default function ChatActionsMenu({ triggerClassName }: { triggerClassName: string }) {
  const { t } = useI18n();
  const entries = useMenuEntries();
  const { menu, openAt } = useMenuPlace();
  if (entries.length === 0) return null;
  const label = t("Действия с чатом");
  return (
    <>
      <button
        type="button"
        aria-label={label}
        title={label}
        aria-haspopup="menu"
        aria-expanded={menu?.isOpen ?? false}
        className={triggerClassName}
        onClick={({ currentTarget }) => openAt(currentTarget)}
      >
        <Ellipsis aria-hidden className="size-[18px]" />
      </button>
      {menu && <ActionsMenu {...menu} entries={entries} />}
    </>
  );
}

function useMenuEntries(): MenuEntry[] {
  const { t } = useI18n();
  const { teamId, streamId, isGuest, details } = useThreadData(({ about }) => about);
  const relationStreams = useThreadData(({ relations }) => relations?.streams) ?? NO_STREAMS;
  const callbacks = useThreadCallbacks();
  const {
    onToggleSidebar,
    onPopIn,
    onCompact,
    onCopyLink,
    onConvertChat,
    onLeaveChat,
    onDeleteThread,
    onMoveThread,
  } = callbacks;
  const isWidget = useThreadSurfaceContext().surface === "widget";
  const sidebarOpen = useThreadSurfaceStore((surface) => surface.sidebarOpen);
  const detailsPinned = useThreadSurfaceStore((surface) => surface.detailsPinned);
  const pin = useChatPin();
  const administered = useAdministeredStreamIds(onMoveThread ? teamId : null);
  const targets = relationStreams.filter(
    ({ id }) =>
      id !== streamId && administered.has(id) && !details?.streams?.some((stream) => stream.id === id),
  );
  const canMove = targets.length > 0 && administered.has(streamId ?? "");
  const { showCopyLink, showDelete, isDeleteEnabled } = threadMenuVisibility(callbacks);

  const entries: (MenuEntry | false | undefined)[] = [
    pin !== null && {
      text: pin.isPinned ? t("Открепить чат") : t("Закрепить чат"),
      icon: pin.isPinned ? PinOff : Pin,
      onSelect: pin.togglePin,
    },
    onToggleSidebar && {
      text: sidebarOpen ? t("Скрыть детали") : t("Показать детали"),
      icon: sidebarOpen ? PanelRightClose : PanelRightOpen,
      onSelect: onToggleSidebar,
    },
    onToggleSidebar && {
      text: detailsPinned ? t("Открепить детали") : t("Закрепить детали"),
      icon: detailsPinned ? PinOff : Pin,
      onSelect: () => useThreadSurfaceStore.getState().setDetailsPinned(!detailsPinned),
    },
    isWidget && onPopIn && { text: t("Прикрепить к панели"), icon: PanelLeft, onSelect: onPopIn },
    isWidget && onCompact && { text: t("Свернуть в кружок"), icon: CircleDot, onSelect: onCompact },
    canMove &&
      onMoveThread && {
        text: t("Перенести в команду"),
        icon: FolderInput,
        streams: targets,
        // A failure was told, and the chat is where it was.
        onSelect: (targetId = "", statusId = "") =>
          void Promise.resolve(onMoveThread(targetId, statusId)).catch(() => {}),
      },
    showCopyLink && onCopyLink && { text: t("Копировать ссылку"), icon: Link, onSelect: onCopyLink },
    onConvertChat && { text: t("Перенести в команду"), icon: FolderInput, onSelect: onConvertChat },
    onLeaveChat && {
      text: isGuest ? t("Выйти из чата") : t("Покинуть чат"),
      icon: LogOut,
      onSelect: onLeaveChat,
    },
    showDelete &&
      onDeleteThread && {
        text: t("Удалить чат"),
        icon: Trash2,
        onSelect: onDeleteThread,
        isDestructive: true,
        refusal: isDeleteEnabled ? undefined : t("Удалить чат может только владелец"),
      },
  ];
  return entries.filter((entry) => entry !== false && entry !== undefined);
}
