import { LockKeyhole, X } from "lucide-react";
import { useNavigate } from "react-router";
import { useStreamAccess } from "@/entities/streams/access";
import { useTeamsStore } from "@/entities/teams/store";
import { offers } from "@/shared/config/contours";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { homePath } from "@/shared/lib/routes/paths";
import { NOTICE_ROOM_CLASS } from "@/shared/ui/chatStyles";
import { EmptyState } from "@/shared/ui/EmptyState";
import { MobilePageHeader } from "@/shared/ui/MobilePageHeader";
import { WindowButton } from "@/widgets/chat-header/WindowButton";
import { TeamRecordSections } from "./TeamRecordSections";
import { TeamSettingsSkeleton } from "./TeamSettingsSkeleton";
import { TeamStreamsSection } from "./TeamStreamsSection";

export default function TeamSettings({ teamId }: { teamId: string }) {
  const { t } = useI18n();
  const navigate = useNavigate();
  const isMobile = useIsMobileLayout();
  const { isTeamAdmin, isAccessLoading } = useStreamAccess(teamId, null);
  // One that everybody shares has no record of its own.
  const hasRecord = !useTeamsStore((state) => state.implicitTeam) && offers("workspaces");
  const streams = <TeamStreamsSection teamId={teamId} />;
  const title = hasRecord ? t("team.settings.title") : t("nav.settings");
  return (
    <div className="flex h-full flex-col">
      {isMobile ? (
        <MobilePageHeader title={title} backTo={homePath()} />
      ) : (
        <header
          className={`${NOTICE_ROOM_CLASS} grid h-header shrink-0 grid-cols-[1fr_auto_1fr] items-center gap-3`}
        >
          <WindowButton icon={X} label={t("Закрыть настройки")} onClick={() => void navigate(homePath())} />
          <h2 className="font-semibold text-sm">{title}</h2>
        </header>
      )}
      <div className="min-h-0 flex-1 scroll-pb-28 overflow-y-auto px-3 pt-1 [scrollbar-gutter:stable]">
        {isAccessLoading && <TeamSettingsSkeleton />}
        {!isAccessLoading && !isTeamAdmin && (
          <EmptyState
            icon={LockKeyhole}
            title={t("team.settings.noAccess")}
            className="min-h-[60vh] justify-center"
          />
        )}
        {isTeamAdmin && (
          <div className="mx-auto flex max-w-[820px] flex-col gap-3 pb-28">
            {hasRecord ? <TeamRecordSections teamId={teamId}>{streams}</TeamRecordSections> : streams}
          </div>
        )}
      </div>
    </div>
  );
}
