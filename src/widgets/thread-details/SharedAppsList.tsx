import { useNavigate } from "react-router";
import type { SharedAppItem } from "@/entities/threads/sharedApps";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { marketAppPath, sharedAppPath } from "@/shared/lib/routes/paths";
import { AppAvatar } from "@/shared/ui/avatar/AppAvatar";
import { AttachmentRow } from "@/widgets/attachments/AttachmentRow";

export function SharedAppsList({ apps }: { apps: readonly SharedAppItem[] }) {
  const { t } = useI18n();
  const navigate = useNavigate();
  return apps.map(({ kind, appGlobalId, name, avatarUrl, shareKey, shareLinkActive }) => {
    const isShared = kind === "INSTALLATION_SHARE";
    const isRevoked = isShared && shareLinkActive === false;
    const invitation = isRevoked ? t("Приглашение отозвано") : t("Приглашение");
    const path = isShared ? sharedAppPath(shareKey ?? "") : marketAppPath(appGlobalId);
    return (
      <div key={`${kind}:${shareKey ?? appGlobalId}`} className={isRevoked ? "opacity-50" : undefined}>
        <AttachmentRow
          variant="card"
          leading={
            <AppAvatar
              appId={appGlobalId}
              avatarUrl={avatarUrl}
              fallbackName={name}
              className="size-9 rounded-lg"
              iconClassName="text-xs"
            />
          }
          title={name ?? t("Приложение")}
          meta={isShared ? invitation : t("Маркетплейс")}
          onClick={isRevoked ? undefined : () => void navigate(path)}
        />
      </div>
    );
  });
}
