/*
 * Stacks what there is to know about one bridge into a single scrolling column, from its picture
 * and name down to its members. The bridge is loaded by id, and until it is there a skeleton or a
 * retry screen stands in for the whole column. After that the same bridge record goes down to the
 * sections, which do their own saving. What is decided here is which sections appear, from the
 * viewer's role, the active workspace, the open dialog and the app found for the bridge.
 */
import { LayoutGrid, Tag } from "lucide-react";
import { appDisplayName } from "@/entities/apps/addresses";
import { useInstalledAppsQuery } from "@/entities/apps/queries";
import { bridgeInstallation } from "@/entities/bridges/installation";
import { useBridge } from "@/entities/bridges/queries";
import { hasMemberOperations } from "@/entities/bridges/records";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { offers } from "@/shared/config/contours";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { AppAvatar } from "@/shared/ui/avatar/AppAvatar";
import { CopyValueButton } from "@/shared/ui/CopyValueButton";
import { LoadErrorState } from "@/shared/ui/LoadErrorState";
import { PanelSectionHeader } from "@/shared/ui/PanelSectionHeader";
import { Skeleton, SkeletonLine } from "@/shared/ui/skeleton/Skeleton";
import { SkeletonRegion } from "@/shared/ui/skeleton/SkeletonRegion";
import { BridgeCallsSection } from "./BridgeCallsSection";
import { BridgeDescription } from "./BridgeDescription";
import { BridgeIdentity } from "./BridgeIdentity";
import { BridgeMembersSection } from "./BridgeMembersSection";
import { DialogRelationsSection } from "./DialogRelationsSection";

export interface OpenDialog {
  id: string;
  /**
   * Shown with its line breaks kept; the copy button takes the same text.
   */
  title: string;
}

/** Whatever can be changed here is saved at once. */
export function BridgeAttributes({ bridgeId, dialog }: { bridgeId: string; dialog: OpenDialog | null }) {
  const { t } = useI18n();
  const teamId = useActiveWorkspaceId();
  const { data: bridge, isError, refetch } = useBridge(bridgeId);
  // Stands before the early return because hooks must run in the same order on each render. The
  // bridge may still be undefined here, and then the lookup gets no app id.
  const installation = bridgeInstallation(useInstalledAppsQuery().data, bridgeId, bridge?.appId);
  // The data is asked about first, the error second: as long as a bridge is held, a failed reload
  // doesn't replace the column with the retry screen.
  if (!bridge) {
    return isError ? (
      <LoadErrorState className="h-full" title={t("Не удалось загрузить")} onRetry={() => void refetch()} />
    ) : (
      <Bones />
    );
  }

  // A missing role counts as no right: the name and the description are then read-only, and the
  // calls are left out.
  const canManage = bridge.role === "ADMIN" || bridge.role === "OWNER";
  // Both the bridge and the contour must allow relations. The section also waits for an open
  // dialog and a team, and is keyed by the dialog, so another dialog starts it with fresh state.
  const hasRelations = hasMemberOperations(bridge) && offers("relationNeighbours");
  return (
    <div className="h-full overflow-y-auto overscroll-contain [&>section]:border-t [&>section]:px-4 [&>section]:py-3.5 [&>section:first-of-type]:border-t-0">
      <BridgeIdentity bridge={bridge} appAvatarUrl={installation?.avatarUrl} canManage={canManage} />
      {dialog && (
        <section aria-label={t("Диалог")}>
          <PanelSectionHeader
            icon={Tag}
            title={t("Диалог")}
            actions={
              <CopyValueButton
                value={dialog.title}
                label={t("Скопировать")}
                doneText={t("Название скопировано")}
                size="sm"
              />
            }
          />
          <p className="wrap-anywhere select-text whitespace-pre-line font-medium text-sm">{dialog.title}</p>
        </section>
      )}
      {dialog && teamId && hasRelations && (
        <DialogRelationsSection key={dialog.id} teamId={teamId} bridgeId={bridgeId} dialogId={dialog.id} />
      )}
      <BridgeDescription bridge={bridge} canManage={canManage} />
      {canManage && teamId && <BridgeCallsSection teamId={teamId} bridge={bridge} />}
      {installation && (
        <section aria-label={t("Приложение")}>
          <PanelSectionHeader icon={LayoutGrid} title={t("Приложение")} />
          <p className="flex min-h-8 items-center gap-2.5 font-medium text-sm">
            <AppAvatar
              appId={installation.id}
              avatarUrl={installation.avatarUrl}
              fallbackName={installation.name}
              className="size-8 rounded-lg"
              iconClassName="text-xs"
            />
            <span className="wrap-anywhere min-w-0">{appDisplayName(installation)}</span>
          </p>
        </section>
      )}
      <BridgeMembersSection bridge={bridge} />
    </div>
  );
}

/**
 * The outline of the header only, a round picture and two lines, while there is neither a bridge
 * nor an error.
 */
function Bones() {
  const { t } = useI18n();
  return (
    <SkeletonRegion label={t("Загрузка…")} className="flex flex-col items-center gap-2 px-4 pt-6">
      <Skeleton className="size-28 rounded-full" />
      <SkeletonLine size="lg" className="w-40" />
      <SkeletonLine size="xs" className="w-24" />
    </SkeletonRegion>
  );
}
