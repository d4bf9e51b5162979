import { ArrowLeft } from "lucide-react";
import { ignoreSecondPress } from "@/shared/lib/gestures/ignoreSecondPress";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";

export function BackButton({ onClick }: { onClick: () => void }) {
  const { t } = useI18n();
  return (
    <Button
      variant="ghost"
      size="lg"
      className="w-full text-muted-foreground"
      onClick={(event) => {
        onClick();
        ignoreSecondPress(event);
      }}
    >
      <ArrowLeft className="rtl:rotate-180" />
      {t("Назад")}
    </Button>
  );
}
