import { useQuery } from "@tanstack/react-query";
import { streamResourceQueryOptions } from "@/entities/streams/queries";
import type { Stream } from "@/entities/streams/records";
import { useTeamOverviewSelect } from "@/entities/team-overview/queries";
import { safeMediaUrl } from "@/shared/lib/safeUrl";
import { newStreamSettings, readStreamSettings } from "./records";

const selectSettings = (stream: Stream) => ({
  settings: readStreamSettings(stream),
  avatarUrl: safeMediaUrl(stream.avatarUrl),
});

/** As the service has them. Without a stream: what a new one begins with. */
export function useStreamSettings(teamId: string, streamId: string | null) {
  const stream = useQuery({
    ...streamResourceQueryOptions(teamId, streamId),
    select: selectSettings,
    // Lists are saved whole, and an old one would take back what others have changed.
    refetchOnMount: "always",
  });
  const fresh = useTeamOverviewSelect(streamId ? null : teamId, newStreamSettings);
  const { error, isError, isPaused, refetch } = streamId ? stream : fresh;
  return {
    settings: streamId ? stream.data?.settings : fresh.data,
    avatarUrl: stream.data?.avatarUrl ?? null,
    error,
    isError,
    /** Waits for a network. */
    isPaused,
    refetch: () => void refetch(),
  };
}
