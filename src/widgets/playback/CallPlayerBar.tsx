import { FastForward, PanelRight, SkipBack, SkipForward, X } from "lucide-react";
import { useMessageJumpStore } from "@/entities/threads/jumpStore";
import {
  type CallRecordingSession,
  useCallRecordingPlayerStore,
} from "@/features/playback/callRecordingPlayerStore";
import { speakersAt } from "@/features/playback/recordingLookups";
import { formatDurationClock } from "@/shared/lib/format/duration";
import { ignoreSecondPress } from "@/shared/lib/gestures/ignoreSecondPress";
import { goOnWriting } from "@/shared/lib/hotkeys/goOnWriting";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";
import { BAR_BUTTON_CLASS, PlayButton, RateButton, SeekBar } from "@/widgets/attachments/PlayerControls";
import { recordingTitle, speakerName } from "./callTexts";
import { useCallPlayback } from "./useCallPlayback";

const ROUND = `${BAR_BUTTON_CLASS} rounded-full text-muted-foreground`;
const ON = "bg-primary-soft text-primary hover:bg-primary-soft";

/** Plays the recording of a call, with the bar that steers it. One for each session: key it. */
export function CallPlayerBar({ session }: { session: CallRecordingSession }) {
  const { t: text } = useI18n();
  const files = useCallPlayback(session);
  const player = useCallRecordingPlayerStore();
  const { recording, playing, pendingPlay, buffering, rate, skipSilence, panelOpen } = player;
  const t = Math.max(0, player.t);
  const duration = recording?.duration ?? 0;
  const [speaker] = recording ? speakersAt(recording, t) : [];
  const hasMedia = recording?.hasMedia ?? true;
  return (
    <section
      aria-label={text("Плеер")}
      data-details-overlay-passthrough
      className="relative shrink-0 border-b in-[[data-call-overlay]]:pr-[376px] in-[[data-details-overlay]]:pr-[376px]"
    >
      {files}
      {/* A box of its own: Firefox doesn't notice when a container's padding leaves it less room. */}
      <div className="@container">
        <div className="flex h-11 items-center gap-1 px-3 max-md:gap-3">
          {hasMedia && (
            <PlayButton
              label={text("Воспроизвести")}
              isPlaying={playing || pendingPlay}
              isLoading={buffering || pendingPlay}
              className={mergeClassNames("mr-1", BAR_BUTTON_CLASS, "[&_svg]:size-4")}
              onClick={player.toggle}
            />
          )}
          <TooltipIconButton
            tooltip={text("Предыдущая реплика")}
            className={mergeClassNames(ROUND, "@max-lg:hidden")}
            onClick={() => player.step(-1)}
          >
            <SkipBack aria-hidden />
          </TooltipIconButton>
          <TooltipIconButton
            tooltip={text("Следующая реплика")}
            className={mergeClassNames(ROUND, "@max-lg:hidden")}
            onClick={() => player.step(1)}
          >
            <SkipForward aria-hidden />
          </TooltipIconButton>
          <button
            type="button"
            title={text("Перейти к сообщению")}
            className="flex min-w-0 flex-1 items-center gap-1.5 rounded-sm px-1 py-1 text-start text-ui outline-none focus-visible:focus-ring max-md:h-touch"
            onClick={() => useMessageJumpStore.getState().requestJump(session.threadId, session.messageId)}
          >
            {speaker !== undefined && (
              <bdi className="truncate font-medium">{speakerName(recording?.people[speaker])}</bdi>
            )}
            <span
              className={mergeClassNames(
                "truncate text-muted-foreground",
                speaker !== undefined && "@max-md:hidden",
              )}
            >
              {recordingTitle(session.card.startedAt ?? 0)}
            </span>
          </button>
          <span className="shrink-0 px-1 text-muted-foreground text-tiny tabular-nums">
            {formatDurationClock(t)}
            <span className="@max-sm:hidden"> / {formatDurationClock(duration)}</span>
          </span>
          {hasMedia && (
            <RateButton rate={rate} onClick={player.cycleRate} className="max-md:after:-inset-y-3.5" />
          )}
          {hasMedia && (
            <TooltipIconButton
              tooltip={text("Пропускать тишину")}
              aria-pressed={skipSilence}
              className={mergeClassNames(ROUND, "ml-1 @max-md:hidden", skipSilence && ON)}
              onClick={player.toggleSkipSilence}
            >
              <FastForward aria-hidden />
            </TooltipIconButton>
          )}
          <TooltipIconButton
            tooltip={panelOpen ? text("Скрыть расшифровку") : text("Показать расшифровку")}
            aria-pressed={panelOpen}
            className={mergeClassNames(ROUND, panelOpen && ON)}
            onClick={() => (panelOpen ? player.closePanel() : player.openPanel("transcript"))}
          >
            <PanelRight aria-hidden />
          </TooltipIconButton>
          <TooltipIconButton
            tooltip={text("Закрыть плеер")}
            className={ROUND}
            onClick={(event) => {
              ignoreSecondPress(event);
              goOnWriting();
              player.close();
            }}
          >
            <X aria-hidden />
          </TooltipIconButton>
        </div>
      </div>
      <SeekBar
        label={text("Перемотка записи")}
        position={t / 1000}
        duration={duration / 1000}
        disabled={duration <= 0}
        className="absolute! inset-x-0 -bottom-px h-0.5"
        onSeek={(seconds) => player.seek(seconds * 1000)}
      >
        <span
          style={{ width: `${duration > 0 ? Math.min(100, (t / duration) * 100) : 0}%` }}
          className="h-full bg-(--primary)"
        />
      </SeekBar>
    </section>
  );
}
