/*
 * Tells that a chat doesn't exist or can't be reached, and offers one button back to the list.
 * Where that leads is up to the caller's `onBack`.
 */
import { MessageCircleX } from "lucide-react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "../Button";
import { EmptyState } from "../EmptyState";

export function ChatNotFound({ onBack }: { onBack(): void }) {
  const { t } = useI18n();
  return (
    <EmptyState
      icon={MessageCircleX}
      title={t("Чат не найден")}
      description={t("Возможно, чат был удалён или вы открыли ссылку, к которой нет доступа")}
      action={
        <Button variant="outline" size="sm" onClick={onBack}>
          {t("К списку чатов")}
        </Button>
      }
    />
  );
}
