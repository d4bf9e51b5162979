import { useCallStore } from "@/entities/calls/store";
import { useTeamOverviewSelect } from "@/entities/team-overview/queries";
import type { TeamOverviewSnapshot } from "@/entities/team-overview/records";
import { useSameSelection } from "@/shared/lib/react/useSame";
import { type StreamCallsOptions, useStreamCallEvents } from "./useStreamCallEvents";
import { useUserCallEvents } from "./useUserCallEvents";

interface TeamCallsProps {
  teamId: string | null;
  /** The stream on screen. */
  openId?: string | null;
}

/** Hears who is in which call of the workspace. */
export function TeamCalls({ teamId, openId }: TeamCallsProps) {
  useUserCallEvents(teamId);
  const idsWithCalls = useCallStore(
    useSameSelection(({ calls }) => Object.values(calls).map(({ streamId }) => streamId)),
  );
  // Guests of a single chat may not hear its stream.
  const streams = useTeamOverviewSelect(teamId, listStreams).data ?? [];
  return streams
    .filter(({ id, isSystem }) => isSystem || id === openId || idsWithCalls.includes(id))
    .map(({ id, isSystem }) => (
      // Some services keep the chats of the workspace in a stream of their own.
      <StreamCalls key={id} teamId={teamId} streamId={id} surface={isSystem ? "chat" : "thread"} />
    ));
}

const listStreams = ({ streams }: TeamOverviewSnapshot) =>
  streams.map(({ id, isSystem }) => ({ id, isSystem }));

function StreamCalls(stream: StreamCallsOptions) {
  useStreamCallEvents(stream);
  return null;
}
