import { useI18n } from "@/shared/lib/i18n/useI18n";
import ConfirmDialog from "@/shared/ui/dialogs/ConfirmDialog";

interface PublishDialogProps {
  isOpen: boolean;
  isPending: boolean;
  onPublish: () => void;
  onClose: () => void;
}

export default function PublishDialog({ isOpen, isPending, onPublish, onClose }: PublishDialogProps) {
  const { t } = useI18n();
  return (
    <ConfirmDialog
      isOpen={isOpen}
      title={t("Опубликовать для всех?")}
      description={t("Сообщение увидят все в чате — другие команды и гости. Отменить это нельзя.")}
      confirmLabel={t("Опубликовать")}
      isConfirmLoading={isPending}
      isDestructive={false}
      onConfirm={onPublish}
      onCancel={onClose}
    />
  );
}
