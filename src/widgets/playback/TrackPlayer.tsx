import { AudioLines, Mic, Video, X } from "lucide-react";
import { useMessageJumpStore } from "@/entities/threads/jumpStore";
import {
  type MediaTrack,
  mediaKindLabel,
  playsInBarAudio,
  useThreadMediaPlayerStore,
} from "@/features/playback/mediaPlayerStore";
import { formatRecordingDuration } from "@/shared/lib/format/duration";
import { ignoreSecondPress } from "@/shared/lib/gestures/ignoreSecondPress";
import { goOnWriting } from "@/shared/lib/hotkeys/goOnWriting";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";
import { BAR_BUTTON_CLASS, PlayButton, RateButton, SeekBar } from "@/widgets/attachments/PlayerControls";
import { TrackAudio } from "./TrackAudio";

const ICONS = { audio: AudioLines, voice: Mic, videonote: Video };

/** Plays a recording, with the bar that steers it. */
export function TrackPlayer({ track }: { track: MediaTrack }) {
  return (
    <>
      {playsInBarAudio(track.kind) && <TrackAudio key={track.key} track={track} />}
      <TrackBar track={track} />
    </>
  );
}

function TrackBar({ track }: { track: MediaTrack }) {
  const { t } = useI18n();
  const { isPlaying, position, duration, rate, toggle, close } = useThreadMediaPlayerStore();
  const { kind, title, authorName, threadId, messageId } = track;
  const Icon = ICONS[kind];
  return (
    <section
      aria-label={t("Плеер")}
      className="relative flex h-11 shrink-0 items-center gap-2 border-b max-md:gap-3 px-3 in-[[data-details-overlay]]:pr-[376px]"
    >
      <PlayButton
        label={t("Воспроизвести")}
        isPlaying={isPlaying}
        onClick={toggle}
        className={`${BAR_BUTTON_CLASS} [&_svg]:size-4`}
      />
      <button
        type="button"
        title={t("Перейти к сообщению")}
        className="flex min-w-0 flex-1 items-center gap-1.5 rounded-sm py-1 text-start text-ui outline-none focus-visible:focus-ring max-md:h-touch"
        onClick={() => useMessageJumpStore.getState().requestJump(threadId, messageId)}
      >
        <Icon aria-hidden className="size-3.5 text-muted-foreground" />
        <bdi className="truncate font-medium">{authorName}</bdi>
        <bdi className="truncate text-muted-foreground">{title ?? mediaKindLabel(kind)}</bdi>
      </button>
      <span className="shrink-0 text-muted-foreground text-tiny tabular-nums max-[19rem]:hidden">
        {formatRecordingDuration(position)} / {formatRecordingDuration(track.durationHint || duration)}
      </span>
      <RateButton rate={rate} className="max-md:after:-inset-y-3.5" />
      <TooltipIconButton
        tooltip={t("Закрыть плеер")}
        className={`${BAR_BUTTON_CLASS} rounded-full`}
        onClick={(event) => {
          ignoreSecondPress(event);
          goOnWriting();
          close();
        }}
      >
        <X aria-hidden />
      </TooltipIconButton>
      <SeekBar
        label={t("Перемотка записи")}
        position={position}
        duration={duration}
        disabled={duration <= 0}
        className="absolute inset-x-0 -bottom-px h-0.5"
      >
        <span
          style={{ width: `${duration > 0 ? Math.min(100, (position / duration) * 100) : 0}%` }}
          className="h-full bg-(--primary)"
        />
      </SeekBar>
    </section>
  );
}
