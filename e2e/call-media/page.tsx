import type { VideoTrack } from "livekit-client";
import { useLayoutEffect, useRef } from "react";
import { createRoot } from "react-dom/client";
import { callMedia } from "@/shared/lib/call-media/callMedia";
import type { CallParticipant } from "@/shared/lib/call-media/callParticipant";
import { useCallPictures } from "@/shared/lib/call-media/useCallPictures";
import { useRemoteMuteRequests } from "@/shared/lib/call-media/useRemoteMuteRequests";

/** A call without its looks. */
declare global {
  interface Window {
    callMedia: typeof callMedia;
    join(serverUrl: string, token: string): Promise<boolean>;
    /** How loud this person arrives here just now, 0 to 1. */
    loudness(identity: string): Promise<number>;
    roster: CallParticipant[];
    news: string[];
  }
}

window.callMedia = callMedia;
window.roster = [];
window.news = [];

window.join = async (serverUrl, token) => {
  const { micError } = await callMedia.connect({
    roomName: "thread-1",
    serverUrl,
    token,
    onParticipantsChanged: (participants) => {
      window.roster = participants;
    },
    onDisconnected: (reason) => window.news.push(`disconnected ${reason}`),
    onReconnecting: () => window.news.push("reconnecting"),
    onReconnected: () => window.news.push("reconnected"),
  });
  return !micError;
};

window.loudness = async (identity) => {
  const participant = callMedia.room?.remoteParticipants.get(identity);
  const [publication] = participant?.audioTrackPublications.values() ?? [];
  const report = await publication?.track?.getRTCStatsReport();
  const levels = [...(report?.values() ?? [])].map(({ audioLevel }) => audioLevel ?? 0);
  return Math.max(0, ...levels);
};

function Video({ name, track }: { name: string; track: VideoTrack }) {
  const element = useRef<HTMLVideoElement>(null);
  useLayoutEffect(() => {
    const { current } = element;
    if (!current) return;
    track.attach(current);
    return () => void track.detach(current);
  }, [track]);
  return <video ref={element} aria-label={name} width={320} muted playsInline />;
}

function Call() {
  useRemoteMuteRequests(true);
  return (
    <>
      <button type="button" onClick={() => void callMedia.setScreenShareEnabled(true)}>
        Показать экран
      </button>
      {useCallPictures("team").map(({ camera, participantId, screen }) => (
        <section key={participantId} aria-label={participantId}>
          {camera && <Video name={`камера ${participantId}`} track={camera} />}
          {screen && <Video name={`экран ${participantId}`} track={screen} />}
        </section>
      ))}
    </>
  );
}

createRoot(document.getElementById("root") ?? document.body).render(<Call />);
