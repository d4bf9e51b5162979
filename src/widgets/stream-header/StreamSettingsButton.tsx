import { Settings } from "lucide-react";
import { useMatch, useNavigate } from "react-router";
import { useStreamAccess } from "@/entities/streams/access";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { STREAM_SETTINGS_ROUTE, streamPath, streamSettingsPath } from "@/shared/lib/routes/paths";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";

/** Leads to the stream's settings, and from there back to its chats. */
export function StreamSettingsButton({ teamId, streamId }: { teamId: string; streamId: string }) {
  const { t } = useI18n();
  const navigate = useNavigate();
  const isThere = useMatch(STREAM_SETTINGS_ROUTE) !== null;
  const { canViewSettings } = useStreamAccess(teamId, streamId);
  if (!canViewSettings && !isThere) return null;
  return (
    <TooltipIconButton
      tooltip={t("Настройки команды")}
      aria-pressed={isThere}
      onClick={() => void navigate((isThere ? streamPath : streamSettingsPath)(streamId))}
      className="size-9 rounded-full text-muted-foreground hover:text-foreground aria-pressed:bg-primary-soft aria-pressed:text-primary"
    >
      <Settings aria-hidden className="size-[18px]" />
    </TooltipIconButton>
  );
}
