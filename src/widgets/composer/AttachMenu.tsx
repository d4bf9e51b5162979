import { Paperclip } from "lucide-react";
import { memo, type RefObject, useRef } from "react";
import type { ComposerAttachment } from "@/entities/drafts/records";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { lazyAfterStart } from "@/shared/lib/react/afterStart";
import { useHasBeen } from "@/shared/lib/react/useHasBeen";
import { ComposerButton } from "./ComposerButton";

const AttachChoices = lazyAfterStart(() => import("./AttachChoices"));

export interface AttachMenuProps {
  isOpen: boolean;
  onOpenChange: (isOpen: boolean) => void;
  /** Missing while a message is corrected: its files stay as they are. */
  onOpenPicker?: (type: ComposerAttachment["type"]) => void;
  includeDocument: boolean;
  onInsertChecklist: () => void;
  /** Missing where no GIFs can be searched. */
  onPickGif?: () => void;
  field: RefObject<HTMLTextAreaElement | null>;
}

export const AttachMenu = memo(function AttachMenu(props: AttachMenuProps) {
  const { t } = useI18n();
  const isMobile = useIsMobileLayout();
  const button = useRef<HTMLButtonElement>(null);
  const hasBeenOpen = useHasBeen(props.isOpen);
  return (
    <>
      <ComposerButton
        ref={button}
        tooltip={t("Прикрепить")}
        aria-haspopup={isMobile ? "dialog" : "menu"}
        aria-expanded={props.isOpen}
        onClick={() => props.onOpenChange(true)}
      >
        <Paperclip />
      </ComposerButton>
      {hasBeenOpen && <AttachChoices {...props} button={button} />}
    </>
  );
});
