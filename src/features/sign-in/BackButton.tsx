import { ArrowLeft } from "lucide-react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";

export function BackButton({ onClick }: { onClick: () => void }) {
  const { t } = useI18n();
  return (
    <Button variant="ghost" size="lg" className="w-full text-muted-foreground" onClick={onClick}>
      <ArrowLeft className="rtl:rotate-180" />
      {t("Назад")}
    </Button>
  );
}
