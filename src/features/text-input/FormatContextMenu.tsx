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
import type { ReactElement, RefObject } from "react";
import type { FormatAction } from "@/features/conversation/composerValue";
import { getHotkeyDefinition, type HotkeyId } from "@/shared/lib/hotkeys/hotkeys";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { getHotkeyPlatform } from "@/shared/lib/platform/operatingSystem";
import {
  ContextMenu,
  ContextMenuContent,
  ContextMenuItem,
  ContextMenuSeparator,
  ContextMenuShortcut,
  ContextMenuSub,
  ContextMenuSubContent,
  ContextMenuSubTrigger,
  ContextMenuTrigger,
} from "@/shared/ui/ContextMenu";
import { COMPOSER_FORMAT_HOTKEYS } from "./formatting";

const FORMATS: [FormatAction, LucideIcon, string][] = [
  ["bold", Bold, "Жирный"],
  ["italic", Italic, "Курсив"],
  ["strike", Strikethrough, "Зачёркнутый"],
  ["inlineCode", Code, "Моноширинный"],
  ["link", Link, "Ссылка"],
  ["plain", RemoveFormatting, "Без форматирования"],
];

interface FormatContextMenuProps {
  field: RefObject<HTMLTextAreaElement | null>;
  onFormat: (action: FormatAction) => void;
  disabled?: boolean;
  /** The text field. */
  children: ReactElement;
}

/** For selected text. Without a selection the browser's own menu opens, which can paste and correct. */
export function FormatContextMenu({ field, onFormat, disabled, children }: FormatContextMenuProps) {
  const { t } = useI18n();
  const run = (command: "cut" | "copy") => {
    field.current?.focus();
    // The only way to change the text that "undo" still knows.
    document.execCommand(command);
  };
  return (
    <ContextMenu disabled={disabled}>
      <ContextMenuTrigger
        className="contents"
        onContextMenuCapture={(event) => {
          const { selectionStart, selectionEnd } = field.current ?? {};
          if (selectionStart === selectionEnd) event.stopPropagation();
        }}
        // A finger that rests on the text selects a word.
        onTouchStartCapture={(event) => event.stopPropagation()}
      >
        {children}
      </ContextMenuTrigger>
      <ContextMenuContent finalFocus={field}>
        <ContextMenuItem onClick={() => run("cut")}>
          <Scissors />
          {t("Вырезать")}
        </ContextMenuItem>
        <ContextMenuItem onClick={() => run("copy")}>
          <Copy />
          {t("Копировать")}
        </ContextMenuItem>
        <ContextMenuSeparator />
        <ContextMenuSub>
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
        </ContextMenuSub>
      </ContextMenuContent>
    </ContextMenu>
  );
}

function FormatShortcut({ action }: { action: FormatAction }) {
  const [hotkey] = COMPOSER_FORMAT_HOTKEYS.find(([, known]) => known === action) ?? [];
  return hotkey && <ContextMenuShortcut>{hotkeyLabel(hotkey)}</ContextMenuShortcut>;
}

function hotkeyLabel(id: HotkeyId): string {
  const { code, shift } = getHotkeyDefinition(id);
  const key = code.replace(/^Key|^Digit/, "");
  return getHotkeyPlatform() === "mac"
    ? `${shift ? "⇧" : ""}⌘${key}`
    : ["Ctrl", ...(shift ? ["Shift"] : []), key].join("+");
}
