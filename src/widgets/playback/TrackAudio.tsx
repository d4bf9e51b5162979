import { useEffect, useRef } from "react";
import { controllerOf } from "@/features/playback/mediaElement";
import {
  type MediaTrack,
  startedMediaTracks,
  useThreadMediaPlayerStore,
} from "@/features/playback/mediaPlayerStore";
import { registerActivePlayer, releaseActivePlayer } from "@/shared/lib/media-notes/activePlayer";

const player = useThreadMediaPlayerStore.getState;

/** Plays a voice message or audio file, also while its message is scrolled away. One for each track: key it. */
export function TrackAudio({ track }: { track: MediaTrack }) {
  const { key, src } = track;
  const audio = useRef<HTMLAudioElement>(null);

  useEffect(() => {
    const element = audio.current;
    if (!element) return;
    const { attachController, rate, position, reportPlaying } = player();
    const controller = controllerOf(element);
    attachController(controller);
    controller.setRate(rate);
    if (startedMediaTracks.has(track)) controller.seek(position);
    else {
      startedMediaTracks.add(track);
      controller.play();
    }
    return () => {
      controller.pause();
      releaseActivePlayer(track.key);
      if (player().track === track) reportPlaying(false);
    };
  }, [track]);

  const stop = () => {
    releaseActivePlayer(key);
    player().reportPlaying(false);
  };
  return (
    // biome-ignore lint/a11y/useMediaCaption: people send their recordings without captions
    <audio
      ref={audio}
      src={src}
      hidden
      preload="auto"
      onPlay={() => {
        registerActivePlayer(key, () => player().close(key));
        player().reportPlaying(true);
      }}
      onPause={stop}
      onEnded={() => {
        stop();
        player().reportPosition(0);
      }}
      onTimeUpdate={({ currentTarget }) => player().reportPosition(currentTarget.currentTime)}
      onLoadedMetadata={({ currentTarget }) => player().reportDuration(currentTarget.duration)}
    />
  );
}
