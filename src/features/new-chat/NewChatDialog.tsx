import { useFocusInNewChat } from "@/shared/lib/hotkeys/useFocusInNewChat";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { ChatPickerDialog } from "@/shared/ui/pickers/ChatPickerDialog";
import { useNewChatDialogStore } from "./dialogStores";
import { NewChatPanel } from "./NewChatPanel";

export default function NewChatDialog() {
  const { t } = useI18n();
  const { isOpen, close } = useNewChatDialogStore();
  const { finalFocus, markChatChosen } = useFocusInNewChat(isOpen);
  const finish = () => {
    markChatChosen();
    close();
  };
  return (
    <ChatPickerDialog
      open={isOpen}
      onOpenChange={close}
      finalFocus={finalFocus}
      title={t("Новый чат")}
      subtitle={t("Выберите собеседника или отметьте нескольких")}
      panel={<NewChatPanel onDone={finish} />}
    />
  );
}
