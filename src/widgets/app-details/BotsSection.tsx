import { Bot } from "lucide-react";
import { useDigitalUsersSettingsMutation } from "@/entities/apps/mutations";
import type { Installation } from "@/entities/apps/records";
import { appsErrorText } from "@/entities/apps/texts";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { appToast } from "@/shared/lib/toast";
import { DetailsSection } from "./DetailsSection";
import { SwitchLine } from "./SwitchLine";

export function BotsSection({ app, canEdit }: { app: Installation; canEdit: boolean }) {
  const { t } = useI18n();
  const { mutate, isPending, variables } = useDigitalUsersSettingsMutation({
    onError: (error) => appToast.error(appsErrorText(error, t("Не удалось сохранить настройку"))),
  });
  const isAllowed = app.allowsAddingBots !== false;
  return (
    <DetailsSection icon={Bot} title={t("Боты в чатах")}>
      <SwitchLine
        label={t("Разрешить добавлять ботов в чаты")}
        checked={isPending ? variables.allow : isAllowed}
        disabled={!canEdit || isPending}
        onCheckedChange={(allow) => mutate({ appId: app.id, allow })}
      />
    </DetailsSection>
  );
}
