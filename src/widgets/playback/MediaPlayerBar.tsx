import { useThreadData } from "@/features/conversation/threadData";
import { useThreadMediaPlayerStore } from "@/features/playback/mediaPlayerStore";
import { lazyAfterStart } from "@/shared/lib/react/afterStart";

const TrackPlayer = lazyAfterStart(() => import("./TrackPlayer"));

/** What plays in the conversation around it, wherever one has scrolled to. */
export function MediaPlayerBar() {
  const threadId = useThreadData(({ place }) => place.threadId);
  const track = useThreadMediaPlayerStore((player) => player.track);
  return track && track.threadId === threadId ? <TrackPlayer track={track} /> : null;
}
