import { FoldHorizontal, UnfoldHorizontal, X } from "lucide-react";
import type { CallRecording } from "@/features/playback/callRecording";
import {
  type CallRecordingSession,
  useCallRecordingPlayerStore,
} from "@/features/playback/callRecordingPlayerStore";
import { defaultCallTimelineView } from "@/features/playback/recordingLookups";
import { recordedTimelineScale, timelineTicks } from "@/features/playback/timelineScale";
import { useCallRecordingFiles } from "@/features/playback/useCallRecordingFiles";
import { formatDurationClock } from "@/shared/lib/format/duration";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useElementSize } from "@/shared/lib/react/useElementSize";
import { ParticipantPicture } from "@/shared/ui/avatar/ParticipantList";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";
import { PlayButton } from "@/widgets/attachments/PlayerControls";
import { CallPicture } from "./CallPicture";
import { recordingTitle, speakerName } from "./callTexts";
import { RecordingItems } from "./RecordingItems";
import { RecordingSlider } from "./RecordingSlider";
import { RecordingPlayhead, SpeechLane } from "./SpeechLane";

/** With less left out both views look the same. */
const NEARLY_ALL = 0.98;
const TICK_LABEL_PX = 34;

interface CallRecordingPanelProps {
  session: CallRecordingSession;
  onBack: () => void;
  /** The composer too: whoever answers somebody in the call needs it. */
  coversChat?: boolean;
}

/** The open recording to look at: its picture, who spoke when, and every word. */
export function CallRecordingPanel({ session, onBack, coversChat }: CallRecordingPanelProps) {
  const { t } = useI18n();
  const { toggle, setView } = useCallRecordingPlayerStore.getState();
  const isPlaying = useCallRecordingPlayerStore(({ playing, pendingPlay }) => playing || pendingPlay);
  const chosenView = useCallRecordingPlayerStore(({ view }) => view);
  const { isLoading, isError, recording: read } = useCallRecordingFiles(session, { withTranscripts: true });
  // The player knows better how long the files are.
  const recording = useCallRecordingPlayerStore((player) => player.recording) ?? read;
  const view = chosenView ?? defaultCallTimelineView(recording);
  const hasGaps = recording.hasMedia && recording.recorded < recording.duration * NEARLY_ALL;
  const isFolded = view === "recorded";
  const ViewIcon = isFolded ? UnfoldHorizontal : FoldHorizontal;
  return (
    <div className="flex h-full flex-col">
      <header className="flex h-12 shrink-0 items-center gap-1 pr-2 pl-4">
        <h2 className="min-w-0 flex-1 truncate font-semibold text-sm">
          {recordingTitle(session.card.startedAt ?? 0)}
        </h2>
        {recording.hasMedia && (
          <PlayButton
            label={t("Воспроизвести")}
            isPlaying={isPlaying}
            className="md:hidden"
            onClick={toggle}
          />
        )}
        {hasGaps && (
          <TooltipIconButton
            tooltip={isFolded ? t("Показать весь звонок") : t("Показать только записанное")}
            className="rounded-full text-muted-foreground"
            onClick={() => setView(isFolded ? "all" : "recorded")}
          >
            <ViewIcon aria-hidden />
          </TooltipIconButton>
        )}
        <TooltipIconButton
          tooltip={t("Закрыть")}
          className="rounded-full text-muted-foreground max-md:size-11"
          onClick={onBack}
        >
          <X aria-hidden />
        </TooltipIconButton>
      </header>
      <CallPicture />
      <RecordingLanes recording={recording} view={view} sessionKey={session.key} />
      <RecordingItems
        recording={recording}
        session={session}
        isLoading={isLoading}
        isError={isError}
        onReplied={coversChat ? onBack : undefined}
      />
    </div>
  );
}

interface RecordingLanesProps {
  recording: CallRecording;
  view: "all" | "recorded";
  sessionKey: string;
}

function RecordingLanes({ recording, view, sessionKey }: RecordingLanesProps) {
  const { t: text } = useI18n();
  const { seek, setSolo, toggle } = useCallRecordingPlayerStore.getState();
  const solo = useCallRecordingPlayerStore((player) => player.solo);
  const t = useCallRecordingPlayerStore((player) => Math.floor(player.t / 1000) * 1000);
  const { ref: lanes, size } = useElementSize();
  const { people, speechBy, duration } = recording;
  const scale = recordedTimelineScale(recording, view, size.width);
  const speakers = people.flatMap((person, index) =>
    speechBy[index]?.length ? { person, speech: speechBy[index] } : [],
  );
  if (speakers.length === 0) return null;
  return (
    <section aria-label={text("Ход звонка")} className="max-h-[40%] shrink-0 overflow-y-auto px-4 pt-2 pb-2">
      <div className="flex gap-2">
        <div className="flex shrink-0 flex-col">
          {speakers.map(({ person }) => {
            const isFollowed = solo === person.id;
            const name = speakerName(person);
            return (
              <button
                key={person.id}
                type="button"
                aria-pressed={isFollowed}
                title={isFollowed ? text("Слушать всех") : text("Слушать только: {{name}}", { name })}
                className="flex h-6 items-center rounded-full outline-none focus-visible:focus-ring"
                onClick={() => setSolo(isFollowed ? null : person.id)}
              >
                <ParticipantPicture
                  participant={{ ...person, name, isPhone: person.kind === "phone" }}
                  size="xs"
                  className={mergeClassNames(
                    isFollowed && "ring-2 ring-primary",
                    solo !== null && !isFollowed && "opacity-45",
                  )}
                />
              </button>
            );
          })}
        </div>
        <div className="min-w-0 flex-1">
          <div ref={lanes}>
            <RecordingSlider
              recording={recording}
              scale={scale}
              t={t}
              className="rounded-sm"
              onSeek={(at) => seek(at)}
              onToggle={recording.hasMedia ? toggle : undefined}
            >
              {speakers.map(({ person, speech }) => (
                <span
                  key={person.id}
                  className={mergeClassNames(
                    "flex h-6 items-center",
                    solo !== null && solo !== person.id && "opacity-45",
                  )}
                >
                  <SpeechLane
                    name={speakerName(person)}
                    speech={speech}
                    scale={scale}
                    className="h-1.5 flex-1 rounded-full bg-accent"
                  />
                </span>
              ))}
              <RecordingPlayhead sessionKey={sessionKey} scale={scale} />
            </RecordingSlider>
          </div>
          <div aria-hidden className="relative mt-1 h-3.5 text-muted-foreground text-tiny tabular-nums">
            {timelineTicks(scale, duration, TICK_LABEL_PX).map(({ time, x }) => (
              <span key={time} className="absolute" style={{ left: x }}>
                {formatDurationClock(time)}
              </span>
            ))}
          </div>
        </div>
      </div>
    </section>
  );
}
