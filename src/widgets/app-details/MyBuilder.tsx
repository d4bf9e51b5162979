import { Hammer, LoaderCircle } from "lucide-react";
import { BUILDER_NAME, useCreateBuilderBridge } from "@/entities/apps/mutations";
import { appsErrorText } from "@/entities/apps/texts";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { appToast } from "@/shared/lib/toast";
import { Button } from "@/shared/ui/Button";
import { DetailsSection } from "./DetailsSection";

/** Makes the viewer's own bridge to the builder, which then stands among the app's bridges. */
export function MyBuilder({ installationId }: { installationId: string | undefined }) {
  const { t } = useI18n();
  const { mutate, isPending, isSuccess } = useCreateBuilderBridge({
    installationId,
    onError: (error) =>
      appToast.error(
        appsErrorText(error, t("Не удалось создать builder — сервер вернул ошибку, попробуйте позже")),
      ),
  });
  return (
    <DetailsSection icon={Hammer} title={t("Мой builder")}>
      {isSuccess ? (
        <p>{t("Мой builder создан")}</p>
      ) : (
        <Button variant="outline" disabled={isPending} onClick={() => mutate(BUILDER_NAME)}>
          {isPending && <LoaderCircle aria-hidden className="animate-spin" />}
          {t("Создать мой builder")}
        </Button>
      )}
    </DetailsSection>
  );
}
