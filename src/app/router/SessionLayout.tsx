import { LoaderCircle } from "lucide-react";
import { Outlet } from "react-router";
import { useAuthInit } from "@/app/session/useAuthInit";
import { useViewerProfileFromOverview } from "@/app/user-topics/useViewerProfileFromOverview";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { useRegisterViewerAccount } from "@/features/accounts/useRegisterViewerAccount";
import { useI18n } from "@/shared/lib/i18n/useI18n";

export function SessionLayout() {
  const { t } = useI18n();
  const { isOnAuthPage, isReady, isSessionCheckPending } = useAuthInit();
  useViewerProfileFromOverview(useActiveWorkspaceId());
  useRegisterViewerAccount(true);

  if (isOnAuthPage ? !isSessionCheckPending : isReady) return <Outlet />;
  return (
    <div role="status" className="flex h-dvh items-center justify-center text-muted-foreground">
      <LoaderCircle aria-label={t("Загружаем данные...")} className="size-5 animate-spin" />
    </div>
  );
}
