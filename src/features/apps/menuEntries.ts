import {
  ArrowLeftRight,
  ArrowUp,
  ExternalLink,
  EyeOff,
  Info,
  type LucideIcon,
  Play,
  RotateCw,
  Settings,
  Share2,
  Square,
  Trash2,
} from "lucide-react";
import type { InstallationAction } from "@/entities/apps/api";
import { translate } from "@/shared/lib/i18n/translate";
import { canShareByLink, type InstalledAppTile } from "./tiles";

export interface AppMenuItem {
  kind: "item";
  id: string;
  label: string;
  Icon: LucideIcon;
  onSelect(): void;
  disabled?: boolean;
  destructive?: boolean;
}

/** The ids differ within a menu. */
export type AppMenuEntry =
  | AppMenuItem
  | { kind: "separator"; id: string }
  | { kind: "note"; id: string; text: string }
  | { kind: "submenu"; id: string; label: string; Icon: LucideIcon; entries: readonly AppMenuItem[] };

export interface AppMenuHandlers {
  onOpen(): void;
  onOpenSettings(): void;
  onOpenInfo(): void;
  onShare(): void;
  onAction(action: InstallationAction): void;
  /** For everybody. */
  onRemove(): void;
  onRemoveFromMe(): void;
  onTransfer?(): void;
}

interface MenuOptions {
  includeOpen: boolean;
  /** What the place of the menu adds. */
  afterOpen?: readonly AppMenuEntry[];
}

/** What the viewer may do with an installed app. */
export function buildAppMenuEntries(
  tile: InstalledAppTile,
  handlers: AppMenuHandlers,
  { includeOpen, afterOpen = [] }: MenuOptions,
): AppMenuEntry[] {
  const { canManage } = tile;
  const { onAction, onTransfer } = handlers;
  const entries: AppMenuEntry[] = [];

  function add(isOffered: boolean, entry: Omit<AppMenuItem, "kind">): void {
    if (isOffered) entries.push({ kind: "item", ...entry });
  }
  function separate(isNeeded: boolean, id: string): void {
    if (isNeeded) entries.push({ kind: "separator", id });
  }

  add(includeOpen, {
    id: "open",
    label: translate("Открыть"),
    Icon: ExternalLink,
    onSelect: handlers.onOpen,
  });
  entries.push(...afterOpen);
  separate(afterOpen.length > 0, "sep-layout");
  add(tile.hasSettings, {
    id: "settings",
    label: translate("Настройки"),
    Icon: Settings,
    onSelect: handlers.onOpenSettings,
    disabled: !tile.url,
  });
  add(true, { id: "info", label: translate("О приложении"), Icon: Info, onSelect: handlers.onOpenInfo });
  add(canShareByLink(tile), {
    id: "share",
    label: translate("Поделиться"),
    Icon: Share2,
    onSelect: handlers.onShare,
  });
  if (onTransfer) {
    add(tile.isOwner, {
      id: "transfer",
      label: translate("Передать…"),
      Icon: ArrowLeftRight,
      onSelect: onTransfer,
    });
  }

  separate(canManage, "sep-lifecycle");
  add(canManage && !tile.isRunning, {
    id: "start",
    label: translate("Запустить"),
    Icon: Play,
    onSelect: () => onAction("start"),
  });
  add(canManage && !tile.isStopped, {
    id: "stop",
    label: translate("Остановить"),
    Icon: Square,
    onSelect: () => onAction("stop"),
  });
  add(canManage, {
    id: "restart",
    label: translate("Перезапустить"),
    Icon: RotateCw,
    onSelect: () => onAction("restart"),
  });
  add(tile.canUpdate, {
    id: "update",
    label: translate("apps.update"),
    Icon: ArrowUp,
    onSelect: () => onAction("update"),
  });

  separate(tile.canRemoveFromMe, "sep-unshare");
  add(tile.canRemoveFromMe, {
    id: "remove-from-me",
    label: translate("Убрать у себя"),
    Icon: EyeOff,
    onSelect: handlers.onRemoveFromMe,
    destructive: true,
  });
  separate(tile.canRemove, "sep-remove");
  add(tile.canRemove, {
    id: "remove",
    label: translate("Удалить"),
    Icon: Trash2,
    onSelect: handlers.onRemove,
    destructive: true,
  });
  return entries;
}
