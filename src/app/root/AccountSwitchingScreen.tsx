import { LoaderCircle } from "lucide-react";
import { useI18n } from "@/shared/lib/i18n/useI18n";

export function AccountSwitchingScreen() {
  const { t } = useI18n();
  return (
    <div
      role="status"
      className="flex h-dvh flex-col items-center justify-center gap-5 text-muted-foreground"
    >
      <img src="/icons/logo.png" alt="Quillo" draggable={false} className="size-24" />
      <LoaderCircle aria-hidden className="size-5 animate-spin" />
      <p>{t("Переключаем аккаунт…")}</p>
    </div>
  );
}
