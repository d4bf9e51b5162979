import { useState } from "react";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { useFocusInNewChat } from "@/shared/lib/hotkeys/useFocusInNewChat";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from "@/shared/ui/Dialog";
import { SheetContent } from "@/shared/ui/Sheet";
import { useNewStreamChatDialogStore } from "./dialogStore";
import { NewThreadForm } from "./NewThreadForm";

/** Makes a chat in a stream; on phones it comes up from below. */
export default function NewThreadDialog() {
  const { t } = useI18n();
  const isMobile = useIsMobileLayout();
  const teamId = useActiveWorkspaceId();
  const { streamId, close } = useNewStreamChatDialogStore();
  const { finalFocus } = useFocusInNewChat(streamId !== null);
  // While it closes it shows what it was opened for.
  const [shownStreamId, setShownStreamId] = useState(streamId);
  if (streamId !== null && streamId !== shownStreamId) setShownStreamId(streamId);
  const [isCreating, setIsCreating] = useState(false);

  const content = (
    <>
      <DialogHeader>
        <DialogTitle>{t("Новый чат")}</DialogTitle>
        <DialogDescription>
          {t("Ответственный и участники получат уведомление, как только чат будет создан")}
        </DialogDescription>
      </DialogHeader>
      {teamId && shownStreamId !== null && (
        <NewThreadForm
          teamId={teamId}
          streamId={shownStreamId}
          isCreating={isCreating}
          onCreatingChange={setIsCreating}
          onClose={close}
        />
      )}
    </>
  );
  return (
    <Dialog open={streamId !== null} onOpenChange={(isOpen) => !isOpen && !isCreating && close()}>
      {isMobile ? (
        <SheetContent
          side="bottom"
          showCloseButton={false}
          className="max-h-[92dvh] overflow-y-auto rounded-t-2xl p-4 pb-[max(1rem,env(safe-area-inset-bottom))]"
        >
          {content}
        </SheetContent>
      ) : (
        <DialogContent showCloseButton={false} finalFocus={finalFocus} className="sm:max-w-md">
          {content}
        </DialogContent>
      )}
    </Dialog>
  );
}
