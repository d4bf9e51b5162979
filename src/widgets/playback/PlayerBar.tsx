import { useThreadData } from "@/features/conversation/threadData";
import { useCallRecordingPlayerStore } from "@/features/playback/callRecordingPlayerStore";
import { useThreadMediaPlayerStore } from "@/features/playback/mediaPlayerStore";
import { CallPlayerBar } from "./CallPlayerBar";
import { TrackPlayer } from "./TrackPlayer";

export default function PlayerBar() {
  const threadId = useThreadData(({ place }) => place.threadId);
  const track = useThreadMediaPlayerStore((player) => player.track);
  const session = useCallRecordingPlayerStore((player) => player.session);
  if (session?.threadId === threadId) return <CallPlayerBar key={session.key} session={session} />;
  return track?.threadId === threadId ? <TrackPlayer track={track} /> : null;
}
