import type { ReactNode, RefObject } from "react";
import type { ThreadTyping } from "@/entities/threads/useThreadTyping";
import { useComposerContext, useThreadCallbacks } from "@/features/conversation/threadContexts";
import { isFeatureEnabled } from "@/shared/config/build";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { useStableCallback } from "@/shared/lib/react/useStableCallback";
import { hasVisibleText } from "@/shared/lib/text/hasVisibleText";
import { AttachMenu } from "./AttachMenu";
import { ComposerField } from "./ComposerField";
import { MobileSendButton } from "./MobileSendButton";
import { SendButton } from "./SendButton";

interface ComposerRowProps {
  field: RefObject<HTMLTextAreaElement | null>;
  placeholder: string;
  typing: ThreadTyping;
  onSend: () => void;
  isBroadcast: boolean;
  toolbarExtras?: ReactNode;
}

export function ComposerRow({
  field,
  placeholder,
  typing,
  onSend,
  isBroadcast,
  toolbarExtras,
}: ComposerRowProps) {
  const isMobile = useIsMobileLayout();
  const composer = useComposerContext();
  const { onCreateDocument } = useThreadCallbacks();
  const insertChecklist = useStableCallback(() =>
    composer.applyComposerFormatting("checklist", field.current),
  );
  const canSend = composer.attached.length > 0 || hasVisibleText(composer.composerText);

  return (
    <div data-broadcast={isBroadcast || undefined} className="flex items-end gap-1.5 px-2 py-2 md:mx-3">
      <input
        ref={composer.fileInputRef}
        type="file"
        multiple
        hidden
        data-testid="composer-files"
        onChange={composer.handleFilesSelected}
      />
      <AttachMenu
        isOpen={composer.isAttachMenuOpen}
        onOpenChange={composer.setIsAttachMenuOpen}
        onOpenPicker={composer.handleOpenFilePicker}
        includeDocument={isFeatureEnabled("documents-ui") && onCreateDocument !== undefined}
        onInsertChecklist={insertChecklist}
        field={field}
      />
      {!isMobile && toolbarExtras}
      <ComposerField field={field} placeholder={placeholder} typing={typing} onSend={onSend} />
      {isMobile ? (
        <MobileSendButton onSend={onSend} disabled={!canSend} actions={toolbarExtras} />
      ) : canSend ? (
        <SendButton onSend={onSend} isEmphasized={isBroadcast} />
      ) : (
        // The field keeps its width when the button comes.
        <span className="w-9" />
      )}
    </div>
  );
}
