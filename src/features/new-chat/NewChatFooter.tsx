import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";

interface NewChatFooterProps {
  note: string;
  isBusy: boolean;
  /** Something is missing that the service asks for. */
  isIncomplete?: boolean;
  cancelText: string;
  onCancel: () => void;
  submitText: string;
}

export function NewChatFooter({
  note,
  isBusy,
  isIncomplete = false,
  cancelText,
  onCancel,
  submitText,
}: NewChatFooterProps) {
  const { t } = useI18n();
  return (
    <footer className="flex shrink-0 flex-wrap items-center justify-end gap-2 border-t p-3">
      <p role="status" className="me-auto text-muted-foreground text-xs">
        {note}
      </p>
      <Button variant="ghost" disabled={isBusy} onClick={onCancel} className="max-md:h-touch">
        {cancelText}
      </Button>
      <Button type="submit" disabled={isIncomplete} aria-busy={isBusy} className="max-md:h-touch">
        {isBusy ? t("Создаём…") : submitText}
      </Button>
    </footer>
  );
}
