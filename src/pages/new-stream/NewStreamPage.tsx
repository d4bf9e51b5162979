import { X } from "lucide-react";
import { useNavigate } from "react-router";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { homePath, streamPath } from "@/shared/lib/routes/paths";
import { NOTICE_ROOM_CLASS } from "@/shared/ui/chatStyles";
import { MobilePageHeader } from "@/shared/ui/MobilePageHeader";
import { WindowButton } from "@/widgets/chat-header/WindowButton";
import { StreamSettingsForm } from "@/widgets/stream-settings/StreamSettingsForm";

export default function NewStreamPage() {
  const { t } = useI18n();
  const navigate = useNavigate();
  const teamId = useActiveWorkspaceId();
  const isMobile = useIsMobileLayout();
  if (!teamId) return null;
  return (
    <div className="flex h-full flex-col">
      <MobilePageHeader title={t("Новая команда")} backTo={homePath()} />
      {!isMobile && (
        <header
          className={`${NOTICE_ROOM_CLASS} grid h-header shrink-0 grid-cols-[1fr_auto_1fr] items-center gap-3`}
        >
          <WindowButton icon={X} label={t("Закрыть")} onClick={() => void navigate(homePath())} />
          <h1 className="font-semibold text-sm">{t("Новая команда")}</h1>
        </header>
      )}
      <div className="min-h-0 flex-1 scroll-pb-28 overflow-y-auto px-3 pt-1 [scrollbar-gutter:stable]">
        <StreamSettingsForm
          key={teamId}
          teamId={teamId}
          streamId={null}
          onStreamCreated={(id) => void navigate(streamPath(id), { replace: true })}
        />
      </div>
    </div>
  );
}
