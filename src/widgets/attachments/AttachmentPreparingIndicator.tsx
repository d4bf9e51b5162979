import { LoaderCircle } from "lucide-react";
import { useI18n } from "@/shared/lib/i18n/useI18n";

export function AttachmentPreparingIndicator() {
  const { t } = useI18n();
  return (
    <span role="status" className="flex flex-col items-center gap-1.5 text-center text-xs">
      <LoaderCircle aria-hidden className="size-5 animate-spin" />
      {t("Файл готовится…")}
    </span>
  );
}
