import { FolderInput, FolderOpen, FolderOutput, Pencil, Pin, PinOff, Ungroup } from "lucide-react";
import {
  type AppsLayout,
  type AppsLayoutStack,
  isLayoutItemPinned,
  locateApp,
} from "@/entities/apps-layout/model";
import { type RailLayoutActions, stackDisplayName } from "@/entities/apps-layout/useRailLayout";
import type { AppMenuEntry } from "@/features/apps/menuEntries";
import { translate } from "@/shared/lib/i18n/translate";

export function railAppLayoutMenuEntries(
  appId: string,
  layout: AppsLayout,
  actions: RailLayoutActions,
): AppMenuEntry[] {
  const ref = { kind: "app", id: appId } as const;
  const own = locateApp(layout, appId)?.stack;
  const others = layout.filter((item) => item.type === "stack").filter(({ id }) => id !== own?.id);
  const isPinned = isLayoutItemPinned(layout, ref);
  const entries: AppMenuEntry[] = [
    {
      kind: "item",
      id: isPinned ? "rail-unpin" : "rail-pin",
      Icon: isPinned ? PinOff : Pin,
      label: isPinned ? translate("Открепить") : translate("Закрепить в рейле"),
      onSelect: () => (isPinned ? actions.unpin(ref) : actions.pin(ref)),
    },
  ];
  if (others.length > 0) {
    entries.push({
      kind: "submenu",
      id: "rail-to-stack",
      label: translate("В стопку"),
      Icon: FolderInput,
      entries: others.map(({ id, name }) => ({
        kind: "item",
        id: `rail-to-stack-${id}`,
        label: stackDisplayName(name),
        Icon: FolderOpen,
        onSelect: () => actions.moveToStack(appId, id),
      })),
    });
  }
  if (own) {
    entries.push({
      kind: "item",
      id: "rail-take-out",
      Icon: FolderOutput,
      label: translate("Вынуть из «{{name}}»", { name: stackDisplayName(own.name) }),
      onSelect: () => actions.takeOut(appId),
    });
  } else if (others.length === 0) {
    const text = translate("Перетащите иконку на другую — получится стопка");
    entries.push({ kind: "note", id: "rail-stack-hint", text });
  }
  return entries;
}

interface StackPanelActions {
  onOpen?: () => void;
  onRename: () => void;
}

export function railStackMenuEntries(
  { id, pinned }: AppsLayoutStack,
  { onOpen, onRename }: StackPanelActions,
  actions: RailLayoutActions,
): AppMenuEntry[] {
  const ref = { kind: "stack", id } as const;
  const entries: AppMenuEntry[] = [
    {
      kind: "item",
      id: "stack-rename",
      label: translate("Переименовать"),
      Icon: Pencil,
      onSelect: onRename,
    },
    {
      kind: "item",
      id: pinned ? "stack-unpin" : "stack-pin",
      Icon: pinned ? PinOff : Pin,
      label: pinned ? translate("Открепить стопку") : translate("Закрепить стопку"),
      onSelect: () => (pinned ? actions.unpin(ref) : actions.pin(ref)),
    },
    { kind: "separator", id: "stack-sep" },
    {
      kind: "item",
      id: "stack-dissolve",
      label: translate("Разобрать стопку"),
      Icon: Ungroup,
      onSelect: () => actions.dissolve(id),
    },
  ];
  if (!onOpen) return entries;
  const open = translate("Открыть");
  return [{ kind: "item", id: "stack-open", label: open, Icon: FolderOpen, onSelect: onOpen }, ...entries];
}
