import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Modal } from "@/shared/ui/dialogs/Modal";
import { AgentSettingsForm } from "./AgentSettingsForm";

interface AgentSettingsDialogProps {
  teamId: string;
  agentId: string;
  isOpen: boolean;
  onClose: () => void;
}

export function AgentSettingsDialog({ isOpen, onClose, ...agent }: AgentSettingsDialogProps) {
  const { t } = useI18n();
  return (
    <Modal title={t("Настройки агента")} isOpen={isOpen} onClose={onClose}>
      <AgentSettingsForm {...agent} />
    </Modal>
  );
}
