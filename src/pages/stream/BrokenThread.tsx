import { TriangleAlert } from "lucide-react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";
import { EmptyState } from "@/shared/ui/EmptyState";

/** In the place of a chat that could not be drawn. */
export function BrokenThread({ onClose }: { onClose: () => void }) {
  const { t } = useI18n();
  return (
    <div role="alert" className="flex h-full flex-1">
      <EmptyState
        icon={TriangleAlert}
        title={t("Не удалось открыть чат")}
        description={t("Попробуйте закрыть его и открыть заново.")}
        action={
          <div className="flex gap-2">
            <Button variant="outline" onClick={onClose}>
              {t("Закрыть чат")}
            </Button>
            <Button variant="ghost" onClick={() => location.reload()}>
              {t("Перезагрузить")}
            </Button>
          </div>
        }
      />
    </div>
  );
}
