import { MapPinOff } from "lucide-react";
import { useNavigate } from "react-router";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { homePath } from "@/shared/lib/routes/paths";
import { Button } from "@/shared/ui/Button";
import { ProductWordmark } from "@/shared/ui/ProductWordmark";

export default function NotFoundPage() {
  const { t } = useI18n();
  const navigate = useNavigate();
  return (
    <div className="flex h-full flex-col items-center justify-center gap-5 px-6 text-center transition duration-sheet ease-out starting:translate-y-2 starting:opacity-0">
      <ProductWordmark size="lg" />
      <MapPinOff aria-hidden strokeWidth={1.5} className="size-14 text-muted-foreground/20" />
      <div className="flex flex-col gap-1.5">
        <h1 className="font-semibold text-xl">{t("Страница не найдена")}</h1>
        <p className="max-w-96 text-muted-foreground">{t("Проверьте адрес или вернитесь на главную")}</p>
      </div>
      <Button variant="outline" size="lg" onClick={() => void navigate(homePath())}>
        {t("На главную")}
      </Button>
    </div>
  );
}
