import { useTeamPrewarm } from "@/app/session/useTeamPrewarm";
import { useConnectionStatus } from "@/shared/lib/realtime/useConnectionStatus";
import { StatusBanners } from "@/widgets/status-banners/StatusBanners";

interface TeamConnectionProps {
  teamId: string | null;
  /** Null until the workspace may be asked. */
  token: string | null;
}

/** Holds the line to the workspace, and tells the user when something is wrong with it. */
export function TeamConnection({ teamId, token }: TeamConnectionProps) {
  return <StatusBanners status={useConnectionStatus(useTeamPrewarm(teamId, token))} />;
}
