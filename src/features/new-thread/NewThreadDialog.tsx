import { useState } from "react";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { useFocusInNewChat } from "@/shared/lib/hotkeys/useFocusInNewChat";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from "@/shared/ui/Dialog";
import { useIsSheet } from "@/shared/ui/dialogs/useIsSheet";
import { useNewStreamChatDialogStore } from "./dialogStore";
import { NewStreamChatSheet } from "./NewStreamChatSheet";
import { NewThreadForm } from "./NewThreadForm";

/** Makes a chat in a stream; phones have a sheet of their own for it. */
export default function NewThreadDialog() {
  const { t } = useI18n();
  const teamId = useActiveWorkspaceId();
  const { streamId, close } = useNewStreamChatDialogStore();
  const isSheet = useIsSheet(streamId !== null);
  const { finalFocus } = useFocusInNewChat(streamId !== null);
  // While it closes it shows what it was opened for.
  const [shownStreamId, setShownStreamId] = useState(streamId);
  if (streamId !== null && streamId !== shownStreamId) setShownStreamId(streamId);
  const [isCreating, setIsCreating] = useState(false);
  if (!teamId || shownStreamId === null) return null;

  const form = {
    teamId,
    streamId: shownStreamId,
    isCreating,
    onCreatingChange: setIsCreating,
    onClose: close,
  };
  return (
    <Dialog open={streamId !== null} onOpenChange={(isOpen) => !isOpen && !isCreating && close()}>
      {isSheet ? (
        <NewStreamChatSheet {...form} />
      ) : (
        <DialogContent showCloseButton={false} finalFocus={finalFocus} className="sm:max-w-md">
          <DialogHeader>
            <DialogTitle>{t("Новый чат")}</DialogTitle>
            <DialogDescription>
              {t("Ответственный и участники получат уведомление, как только чат будет создан")}
            </DialogDescription>
          </DialogHeader>
          <NewThreadForm {...form} />
        </DialogContent>
      )}
    </Dialog>
  );
}
