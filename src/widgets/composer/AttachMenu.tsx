import { File, FileText, Image, ListChecks, type LucideIcon, Paperclip } from "lucide-react";
import { memo, type RefObject, useRef } from "react";
import type { ComposerAttachment } from "@/entities/drafts/records";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { CONTEXT_MENU_ITEM_ICON, CONTEXT_MENU_ITEM_LAYOUT } from "@/shared/ui/ContextMenu";
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from "@/shared/ui/DropdownMenu";
import { Sheet, SheetContent, SheetTitle } from "@/shared/ui/Sheet";
import { ComposerButton } from "./ComposerButton";

interface AttachMenuProps {
  isOpen: boolean;
  onOpenChange: (isOpen: boolean) => void;
  onOpenPicker: (type: ComposerAttachment["type"]) => void;
  includeDocument: boolean;
  onInsertChecklist: () => void;
  field: RefObject<HTMLTextAreaElement | null>;
}

interface Entry {
  icon: LucideIcon;
  label: string;
  onChoose: () => void;
}

const ITEM_CLASS = `${CONTEXT_MENU_ITEM_LAYOUT} ${CONTEXT_MENU_ITEM_ICON}`;

export const AttachMenu = memo(function AttachMenu({
  isOpen,
  onOpenChange,
  onOpenPicker,
  includeDocument,
  onInsertChecklist,
  field,
}: AttachMenuProps) {
  const { t } = useI18n();
  const isMobile = useIsMobileLayout();
  /** Who put something in goes on writing. */
  const hasInserted = useRef(false);
  const finalFocus = () => (hasInserted.current ? field.current : true);

  const files: Entry[] = [
    {
      icon: Image,
      label: isMobile ? t("Изображение") : t("Фото или видео"),
      onChoose: () => onOpenPicker("media"),
    },
    { icon: File, label: t("Файл"), onChoose: () => onOpenPicker("file") },
  ];
  if (includeDocument) {
    files.push({ icon: FileText, label: t("Документ"), onChoose: () => onOpenPicker("document") });
  }
  const checklist: Entry = {
    icon: ListChecks,
    label: t("Список задач"),
    onChoose() {
      hasInserted.current = true;
      onInsertChecklist();
    },
  };

  const changeOpen = (next: boolean) => {
    if (next) hasInserted.current = false;
    onOpenChange(next);
  };
  const label = t("Прикрепить");

  if (isMobile) {
    return (
      <>
        <ComposerButton tooltip={label} aria-haspopup="dialog" onClick={() => changeOpen(true)}>
          <Paperclip />
        </ComposerButton>
        <Sheet open={isOpen} onOpenChange={changeOpen}>
          <SheetContent
            side="bottom"
            showCloseButton={false}
            finalFocus={finalFocus}
            className="gap-1 rounded-t-2xl p-3 pb-[max(0.75rem,env(safe-area-inset-bottom))]"
          >
            <SheetTitle className="px-2 pb-1">{label}</SheetTitle>
            {[...files, checklist].map(({ icon: Icon, label, onChoose }) => (
              <button
                key={label}
                type="button"
                className={`${ITEM_CLASS} outline-none focus-visible:bg-accent active:bg-accent`}
                onClick={() => {
                  onOpenChange(false);
                  onChoose();
                }}
              >
                <Icon aria-hidden />
                {label}
              </button>
            ))}
          </SheetContent>
        </Sheet>
      </>
    );
  }

  const renderItem = ({ icon: Icon, label, onChoose }: Entry) => (
    <DropdownMenuItem key={label} className={ITEM_CLASS} onClick={onChoose}>
      <Icon aria-hidden />
      {label}
    </DropdownMenuItem>
  );
  return (
    <DropdownMenu open={isOpen} onOpenChange={changeOpen}>
      <DropdownMenuTrigger render={<ComposerButton tooltip={label} />}>
        <Paperclip />
      </DropdownMenuTrigger>
      <DropdownMenuContent
        side="top"
        align="start"
        sideOffset={8}
        className="min-w-52"
        finalFocus={finalFocus}
      >
        {files.map(renderItem)}
        <DropdownMenuSeparator />
        {renderItem(checklist)}
      </DropdownMenuContent>
    </DropdownMenu>
  );
});
