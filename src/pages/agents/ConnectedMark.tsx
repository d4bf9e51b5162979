import { useI18n } from "@/shared/lib/i18n/useI18n";

export function ConnectedMark() {
  const { t } = useI18n();
  return (
    <span className="flex items-center gap-1.5 text-muted-foreground text-ui">
      <span aria-hidden className="size-2 rounded-full bg-success" />
      {t("Подключён")}
    </span>
  );
}
