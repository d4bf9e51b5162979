/*
 * Draws the notifications button of the workspace's system stream once that stream's id is known.
 */
import { useSystemStreamNotifications } from "@/entities/streams/chatLists";
import { StreamNotificationsButton } from "@/widgets/stream-header/StreamNotificationsButton";

/** What the workspace's own stream notifies of. */
export default function WorkspaceBell({ teamId }: { teamId: string }) {
  // Without an id the button isn't drawn, as it needs a stream to act on.
  const { streamId } = useSystemStreamNotifications(teamId);
  return (
    streamId && (
      <StreamNotificationsButton
        teamId={teamId}
        streamId={streamId}
        className="text-primary before:absolute before:-inset-1"
      />
    )
  );
}
