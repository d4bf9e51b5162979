import { useFocusInNewChat } from "@/shared/lib/hotkeys/useFocusInNewChat";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { ChatPickerDialog } from "@/shared/ui/pickers/ChatPickerDialog";
import { useNewGroupChatDialogStore } from "./dialogStores";
import { TeamGroupPanel } from "./TeamGroupPanel";

export default function TeamGroupDialog() {
  const { t } = useI18n();
  const { teamId, close } = useNewGroupChatDialogStore();
  const { finalFocus } = useFocusInNewChat(teamId !== null);
  return (
    <ChatPickerDialog
      open={teamId !== null}
      onOpenChange={close}
      finalFocus={finalFocus}
      title={t("Новый групповой чат")}
      subtitle={t("Коллеги из вашей тимы")}
      panel={teamId !== null && <TeamGroupPanel teamId={teamId} onDone={close} />}
    />
  );
}
