import { useTeamOverviewSelect } from "@/entities/team-overview/queries";
import type { TeamOverviewSnapshot } from "@/entities/team-overview/records";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { CHAT_HEADER_ROUND_BUTTON_CLASS } from "@/shared/ui/chatStyles";
import { StreamNotificationsButton } from "@/widgets/stream-header/StreamNotificationsButton";

/** Where the chats of a workspace stand in a stream of their own, it says which of their messages alert the viewer. */
export default function SystemStreamBell({ teamId }: { teamId: string }) {
  const isMobile = useIsMobileLayout();
  const streamId = useTeamOverviewSelect(teamId, findSystemStream).data;
  const className = isMobile ? "size-touch" : CHAT_HEADER_ROUND_BUTTON_CLASS;
  return streamId && <StreamNotificationsButton teamId={teamId} streamId={streamId} className={className} />;
}

const findSystemStream = ({ streams }: TeamOverviewSnapshot) =>
  streams.find(({ isSystem }) => isSystem)?.id ?? null;
