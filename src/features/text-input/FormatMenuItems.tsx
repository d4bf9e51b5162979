import {
  Bold,
  Code,
  Copy,
  Italic,
  Link,
  type LucideIcon,
  RemoveFormatting,
  Scissors,
  Strikethrough,
  Type,
} from "lucide-react";
import type { RefObject } from "react";
import { getHotkeyDefinition, type HotkeyId, resolveHotkeyCombo } from "@/shared/lib/hotkeys/hotkeys";
import { hotkeyLabelParts } from "@/shared/lib/hotkeys/keyLabels";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { getHotkeyPlatform } from "@/shared/lib/platform/operatingSystem";
import {
  ContextMenuItem,
  ContextMenuSeparator,
  ContextMenuShortcut,
  ContextMenuSubContent,
  ContextMenuSubTrigger,
} from "@/shared/ui/ContextMenu";
import { DropdownMenuSub } from "@/shared/ui/DropdownMenu";
import { PlacedMenu } from "@/shared/ui/PlacedMenu";
import type { MenuPlace } from "@/shared/ui/useMenuPlace";
import type { FormatAction } from "./composerText";
import { COMPOSER_FORMAT_HOTKEYS } from "./formatting";

const FORMATS: [FormatAction, LucideIcon, string][] = [
  ["bold", Bold, "Жирный"],
  ["italic", Italic, "Курсив"],
  ["strike", Strikethrough, "Зачёркнутый"],
  ["inlineCode", Code, "Моноширинный"],
  ["link", Link, "Ссылка"],
  ["plain", RemoveFormatting, "Без форматирования"],
];

interface FormatMenuItemsProps extends MenuPlace {
  field: RefObject<HTMLTextAreaElement | null>;
  onFormat: (action: FormatAction) => void;
}

export default function FormatMenuItems({ field, onFormat, ...place }: FormatMenuItemsProps) {
  const { t } = useI18n();
  const run = (command: "cut" | "copy") => {
    field.current?.focus();
    // Needs no permission for the clipboard.
    document.execCommand(command);
  };
  return (
    <PlacedMenu {...place} finalFocus={field}>
      <ContextMenuItem onClick={() => run("cut")}>
        <Scissors />
        {t("Вырезать")}
      </ContextMenuItem>
      <ContextMenuItem onClick={() => run("copy")}>
        <Copy />
        {t("Копировать")}
      </ContextMenuItem>
      <ContextMenuSeparator />
      <DropdownMenuSub>
        <ContextMenuSubTrigger>
          <Type />
          {t("Форматирование")}
        </ContextMenuSubTrigger>
        <ContextMenuSubContent>
          {FORMATS.map(([action, Icon, label]) => (
            <ContextMenuItem key={action} onClick={() => onFormat(action)}>
              <Icon />
              {t(label)}
              <FormatShortcut action={action} />
            </ContextMenuItem>
          ))}
        </ContextMenuSubContent>
      </DropdownMenuSub>
    </PlacedMenu>
  );
}

function FormatShortcut({ action }: { action: FormatAction }) {
  const [hotkey] = COMPOSER_FORMAT_HOTKEYS.find(([, known]) => known === action) ?? [];
  return hotkey && <ContextMenuShortcut>{hotkeyLabel(hotkey)}</ContextMenuShortcut>;
}

function hotkeyLabel(id: HotkeyId): string {
  const platform = getHotkeyPlatform();
  const parts = hotkeyLabelParts(resolveHotkeyCombo(getHotkeyDefinition(id), platform), platform);
  return parts.join(platform === "mac" ? "" : "+");
}
