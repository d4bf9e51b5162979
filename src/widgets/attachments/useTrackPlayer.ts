import {
  type MediaTrack,
  type MediaTrackKind,
  mediaTrackKey,
  useThreadMediaPlayerStore,
} from "@/features/playback/mediaPlayerStore";
import { useSameSelection } from "@/shared/lib/react/useSame";
import type { PlayerProps } from "./playerProps";

const NOT_OPEN = { isActive: false, isPlaying: false, position: 0, duration: 0, rate: 1 };

interface TrackOptions extends Omit<PlayerProps, "teamId" | "className"> {
  kind: MediaTrackKind;
  src: string | null;
  title?: string;
  /** In seconds; 0 when nobody knows yet. */
  durationHint: number;
}

/** A message's place in the one player of the window. Only the message that plays is drawn anew. */
export function useTrackPlayer({ attachment, src, threadId, durationHint, ...rest }: TrackOptions) {
  const key = mediaTrackKey(threadId, attachment.id);
  const state = useThreadMediaPlayerStore(
    useSameSelection(({ track, isPlaying, position, duration, rate }) =>
      track?.key === key ? { isActive: true, isPlaying, position, duration, rate } : NOT_OPEN,
    ),
  );
  const duration = state.duration || durationHint;
  return {
    ...state,
    key,
    duration,
    progress: duration > 0 ? Math.min(1, state.position / duration) : 0,
    play() {
      if (!src) return;
      const place = { key, src, threadId: String(threadId), attachmentId: attachment.id };
      const track: MediaTrack = { ...rest, ...place, durationHint };
      useThreadMediaPlayerStore.getState().openTrack(track);
    },
  };
}
