import { Link2Off } from "lucide-react";
import { useCallback, useMemo } from "react";
import { useNavigate, useParams } from "react-router";
import { isShareKey } from "@/entities/apps/records";
import { shareLinkErrorText } from "@/entities/apps/texts";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { installedAppPath } from "@/shared/lib/routes/paths";
import { EmptyState } from "@/shared/ui/EmptyState";
import { MobilePageHeader } from "@/shared/ui/MobilePageHeader";
import { AppShareLinkCard } from "@/widgets/app-cards/AppShareLinkCard";

/** Where a link to an installed app leads. */
export default function AppSharePage() {
  const { t } = useI18n();
  const navigate = useNavigate();
  const { key = "" } = useParams();
  const tag = useMemo(() => ({ key, name: t("Приложение"), description: null, appGlobalId: null }), [key, t]);
  const leave = useCallback(
    (installationId: string) => void navigate(installedAppPath(installationId), { replace: true }),
    [navigate],
  );
  return (
    <div className="flex h-full flex-col">
      <MobilePageHeader title={t("Приложение")} />
      <div className="flex flex-1 items-center justify-center p-4">
        {isShareKey(key) ? (
          <AppShareLinkCard key={key} tag={tag} onOpened={leave} className="p-4 shadow-card" />
        ) : (
          <EmptyState icon={Link2Off} title={shareLinkErrorText("not_found")} />
        )}
      </div>
    </div>
  );
}
