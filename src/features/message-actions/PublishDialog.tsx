import { LoaderCircle } from "lucide-react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import {
  AlertDialog,
  AlertDialogAction,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from "@/shared/ui/dialogs/AlertDialog";

interface PublishDialogProps {
  isOpen: boolean;
  isPending: boolean;
  onPublish: () => void;
  onClose: () => void;
}

export default function PublishDialog({ isOpen, isPending, onPublish, onClose }: PublishDialogProps) {
  const { t } = useI18n();
  return (
    <AlertDialog open={isOpen} onOpenChange={(open) => !open && !isPending && onClose()}>
      <AlertDialogContent>
        <AlertDialogHeader>
          <AlertDialogTitle>{t("Опубликовать для всех?")}</AlertDialogTitle>
          <AlertDialogDescription>
            {t("Сообщение увидят все в чате — другие команды и гости. Отменить это нельзя.")}
          </AlertDialogDescription>
        </AlertDialogHeader>
        <AlertDialogFooter>
          <AlertDialogCancel variant="ghost" size="sm" disabled={isPending}>
            {t("Отмена")}
          </AlertDialogCancel>
          <AlertDialogAction
            size="sm"
            disabled={isPending}
            aria-busy={isPending}
            className="aria-busy:opacity-100"
            onClick={onPublish}
          >
            {isPending && <LoaderCircle aria-hidden className="size-4 animate-spin" />}
            {t("Опубликовать")}
          </AlertDialogAction>
        </AlertDialogFooter>
      </AlertDialogContent>
    </AlertDialog>
  );
}
