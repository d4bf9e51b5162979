import { useI18n } from "@/shared/lib/i18n/useI18n";

/** Under the header of the relations. */
export function CopiesNote() {
  const { t } = useI18n();
  return (
    <p className="-mt-1.5 mb-1.5 text-muted-foreground text-xs">
      {t("Новые сообщения копируются в обе стороны")}
    </p>
  );
}
