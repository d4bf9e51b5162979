import { LoaderCircle } from "lucide-react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";

export function AttachmentPreparingIndicator({ className }: { className?: string }) {
  const { t } = useI18n();
  return (
    <span
      role="status"
      className={mergeClassNames("flex flex-col items-center gap-1.5 text-center text-xs", className)}
    >
      <LoaderCircle aria-hidden className="size-5 animate-spin" />
      {t("Файл готовится…")}
    </span>
  );
}
