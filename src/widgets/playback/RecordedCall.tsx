import { useState } from "react";
import type { CallRecording } from "@/features/playback/callRecording";
import {
  type CallRecordingSession,
  useCallRecordingPlayerStore,
} from "@/features/playback/callRecordingPlayerStore";
import { intervalsLength } from "@/features/playback/intervals";
import { defaultCallTimelineView } from "@/features/playback/recordingLookups";
import { recordedTimelineScale } from "@/features/playback/timelineScale";
import { useCallRecordingFiles } from "@/features/playback/useCallRecordingFiles";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useElementSize } from "@/shared/lib/react/useElementSize";
import { PlayButton } from "@/widgets/attachments/PlayerControls";
import { speakerName } from "./callTexts";
import { RecordingSlider } from "./RecordingSlider";
import { RecordingPlayhead, SpeechLane } from "./SpeechLane";

const LANES_MAX = 6;
const LANE_PX = 3;
const PADDING_PX = 8;

/** As high as its lanes. */
function recordingStripHeight(peopleCount: number): number {
  const lanes = Math.max(1, Math.min(LANES_MAX, peopleCount));
  return PADDING_PX + LANE_PX * lanes + LANE_PX * (lanes - 1);
}

/** Those who said most, in the order of the call. */
function shownSpeakers({ people, speechBy }: CallRecording): number[] {
  const lengthOf = (person: number) => intervalsLength(speechBy[person] ?? []);
  return people
    .map((_, person) => person)
    .filter((person) => lengthOf(person) > 0)
    .sort((a, b) => lengthOf(b) - lengthOf(a))
    .slice(0, LANES_MAX)
    .sort((a, b) => a - b);
}

/** The recording in the message of its call: a press on any place plays it from there. */
export function RecordedCall({ session }: { session: CallRecordingSession }) {
  const { t: text } = useI18n();
  const player = useCallRecordingPlayerStore.getState();
  const isOpen = useCallRecordingPlayerStore((now) => now.session?.key === session.key);
  const isPlaying = useCallRecordingPlayerStore((now) => isOpen && (now.playing || now.pendingPlay));
  const isBuffering = useCallRecordingPlayerStore((now) => isOpen && (now.buffering || now.pendingPlay));
  const t = useCallRecordingPlayerStore((now) => (isOpen ? Math.floor(now.t / 1000) * 1000 : 0));
  const chosenView = useCallRecordingPlayerStore((now) => (isOpen ? now.view : null));
  const [isNear, setIsNear] = useState(false);
  const { recording, isLoading } = useCallRecordingFiles(session, { withTranscripts: isOpen || isNear });
  const { ref: strip, size } = useElementSize();

  const speakers = shownSpeakers(recording);
  const height = recordingStripHeight(speakers.length || recording.people.length);
  const scale = recordedTimelineScale(
    recording,
    chosenView ?? defaultCallTimelineView(recording),
    Math.max(0, size.width - 2 * PADDING_PX),
  );
  const toggle = () => (isOpen ? player.toggle() : player.open(session, { play: true }));
  return (
    <div className="mt-3 flex items-center gap-2.5">
      {recording.hasMedia && (
        <PlayButton
          label={text("Воспроизвести")}
          isPlaying={isPlaying}
          isLoading={isBuffering}
          className="size-9 [&_svg]:size-4"
          onClick={toggle}
        />
      )}
      <div ref={strip} className="min-w-0 flex-1">
        {isLoading && speakers.length === 0 ? (
          <div style={{ height }} className="animate-pulse rounded-md bg-(--inset,var(--accent))" />
        ) : (
          <RecordingSlider
            recording={recording}
            scale={scale}
            t={t}
            padding={PADDING_PX}
            className="rounded-md bg-(--inset,var(--accent)) px-2 py-1 after:absolute after:inset-x-0 after:-inset-y-2"
            onSeek={(at) => player.open(session, { at, play: recording.hasMedia })}
            onToggle={recording.hasMedia ? toggle : undefined}
            onPointerEnter={() => setIsNear(true)}
          >
            <span className="relative flex flex-col gap-[3px]" style={{ height: height - PADDING_PX }}>
              {speakers.map((person) => (
                <SpeechLane
                  key={person}
                  name={speakerName(recording.people[person])}
                  speech={recording.speechBy[person] ?? []}
                  scale={scale}
                  className="h-[3px]"
                />
              ))}
              <RecordingPlayhead sessionKey={session.key} scale={scale} />
            </span>
          </RecordingSlider>
        )}
      </div>
    </div>
  );
}
