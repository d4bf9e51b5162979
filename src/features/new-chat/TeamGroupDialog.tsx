import { useNewGroupChatDialogStore } from "@/entities/chats/requestStores";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { ChatPickerDialog } from "@/shared/ui/pickers/ChatPickerDialog";
import { TeamGroupPanel } from "./TeamGroupPanel";

export default function TeamGroupDialog() {
  const { t } = useI18n();
  const { teamId, close } = useNewGroupChatDialogStore();
  return (
    <ChatPickerDialog
      open={teamId !== null}
      onOpenChange={close}
      title={t("Новый групповой чат")}
      subtitle={t("Коллеги из вашей тимы")}
      panel={teamId !== null && <TeamGroupPanel teamId={teamId} onDone={close} />}
    />
  );
}
